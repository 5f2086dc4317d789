#pragma once

#include <optional>

#include "events/race/place_medal.h"
#include "events/race/race_skin.h"
#include "events/race/race_view_data.h"

namespace events {

/// One racer's lane on the race screen. It begins at the place where the player last saw the racer, and then
/// lets the racer run to its present place, with a sprint over the finish line. Lanes are ranked like racers,
/// but by the visible places.
class RacePanel : public engine::Component, public IRacerProgress {
  public:
    /// The tokens lie over all lanes and the finish line.
    static RacePanel& Build(engine::Node& parent, engine::Node& tokens, float y);
    /// The place of the finish line.
    static float FinishLine();

    void Initialize(const RaceSkinSkinData& skin, const RaceViewEntitiesInitializingData& data,
                    int targetScore);
    void SetShown(bool isShown);
    /// Puts the racer back to the start for a new race.
    void ResetValues();

    void UpdateRaceProgress(const IRacerProgress& progress, bool isPrizePosition);
    /// Starts the run after the delay.
    void UpdateView(float delayCall);
    /// The lane's place among all, from 0. While racers run it may lag behind the prize that they hold.
    void UpdatePlaces(int indexPosition, int prizesCount);
    bool IsCanMove() const;
    bool IsMoving() const { return _isMoving; }

    int Score() const override { return _score; }
    frame::TimeSave AddedScoreDate() const override { return _addedScoreDate; }
    int CompareTo(const IRacerProgress* other) const override;

  protected:
    void OnEnabled() override;

  private:
    float GetSliderValue(int score) const;
    void SetSlider(float value);
    engine::Routine Move(float delay);

    engine::Ref<engine::Panel> _ground, _bar, _disc;
    engine::Ref<engine::Node> _token;
    engine::Ref<engine::Label> _name, _scoreText;
    engine::Ref<engine::Picture> _playerIcon;
    engine::Ref<PlaceImageController> _placeImage;
    engine::Ref<PlaceMedal> _placeWinnerImage;
    engine::Ref<engine::Picture> _chestImageWin;
    std::array<economy::ChestSkin, 3> _chestPlaceIcons{};

    std::optional<frame::SavedIntWrapper> _lastMovedScore;  ///< For the racer in this lane.
    engine::RoutineHandle _move;
    int _score = 0, _targetScore = 0;
    frame::TimeSave _addedScoreDate;
    float _slider = 0;
    bool _isPrizePosition = false, _isMoving = false;
};

}  // namespace events
