#pragma once

#include "economy/shop/payout_view.h"
#include "events/race/race_panel.h"
#include "frame/popups/pop_up.h"
#include "ui/state_views.h"

namespace events {

/// The race screen: a lane for each racer, the chests of the prize places, and the time. It never changes a
/// score.
class RaceView : public frame::PopUp, public IRaceView {
  public:
    RaceView() : PopUp(frame::PopUpAutoHideBannerAndCurrency) {}
    void Build() override;
    float IntervalPlayHapticForMoveRacers = 0.3f;
    void SetSkin(const RaceSkinSkinData& skin);

    void InitializeNewRace(const RaceViewInitializingData& data) override;
    void InitializeRace(const RaceViewInitializingData& data) override;
    void UpdateView(const RaceViewUpdatableData& data, TourPanelType newType) override;

    void ShowPopUp() override { ShowPopUp(TourPanelType::ActiveTour); }
    void ShowPopUp(TourPanelType newType) override;
    void HidePopUp() override { PopUp::HidePopUp(); }
    bool IsOpen() const override { return PopUp::IsOpen(); }

  protected:
    void OnEnabled() override { Run(Watch()); }

  private:
    void BuildPodium(engine::Node& page);
    void BuildTrack(engine::Node& page);
    void BuildFooter(engine::Node& page);

    RacePanel* PanelOf(int id) const;
    void UpdatePlaces();
    void StartMoves(TourPanelType newType);
    void UpdateSlider(int current, int target);
    void UpdateTime();
    void SetRaceType(TourPanelType type);
    void CloseMessages();
    void EndRace();
    engine::Routine Watch();
    /// Waits until all racers stand still; then shows the end of the race, if this is the end.
    engine::Routine FollowMoves(TourPanelType newType);

    const RaceSkinSkinData* _skin;
    engine::Ref<engine::Panel> _ground, _ribbon;
    engine::Ref<engine::Label> _tourName, _time, _description;
    engine::Ref<engine::Node> _closeAllMessagesButton, _endRaceButton;
    engine::Ref<engine::Picture> _playerIcon;
    engine::Ref<ui::ProgressBar> _sliderProgress;
    std::vector<engine::Ref<economy::ChestView>> _chestViews;
    std::vector<engine::Ref<engine::Node>> _steps;
    ui::StateViews<TourPanelType> _racePanelStates;

    std::vector<engine::Ref<RacePanel>> _racePanels;  ///< In their present order.
    std::vector<RacePanel*> _sortedPanels;
    std::vector<int> _ids;  ///< The ids of the racers in the lanes.
    int _prizesCount = 0;
    frame::TimeSave _endTourTime;
    RaceViewUpdatableData _cachedRaceViewUpdatableData;
    TourPanelType _currentTourPanelType = TourPanelType::ActiveTour;
    engine::RoutineHandle _moves;
    bool _isNewInitialize = false;
};

}  // namespace events
