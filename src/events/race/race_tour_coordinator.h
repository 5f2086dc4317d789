#pragma once

#include "events/race/race_bot_wrapper.h"
#include "events/race/race_view_data.h"

namespace events {

enum class RewardResponseState { Available, TourTimeOver, NotTakePrizePlace };

/// The player's result in a tour.
struct EndTourResponse {
    RewardResponseState State = RewardResponseState::Available;
    int PlayerPosition = 0;
    const RaceEventReward* Reward = nullptr;  ///< Null when there is none to take.
};

/// Owns the racers of the present tour. It ranks them, decides when the tour is over and what the player
/// gets, and updates the race screen.
class RaceTourCoordinator {
  public:
    /// Racers get icons below the count.
    RaceTourCoordinator(const RaceDataWrapper& raceDataWrapper, int playerIconsCount, IRaceView& raceView,
                        engine::Random& random = engine::Random::Shared());

    /// Null between two tours.
    const std::shared_ptr<events::RacePlayer>& RacePlayer() const { return _racePlayer; }
    /// The racers in their present order.
    const RaceBotWrapper::Field& SortedEntities() const { return _sortedEntities; }
    /// All racers in their original order, with the player.
    const RaceBotWrapper::Field& Entities() const { return _entities; }

    void CreateEntities(bool isNewRace);
    void InitializeRaceView(bool isNewRace);
    void SortEntities();
    /// Updates all bots to the present time, and then the screen once.
    void UpdateBots();
    void Clear();

    /// The player has arrived, the time is up, or all prize places are taken.
    bool IsEndRace() const;
    EndTourResponse GetEndTourResponse();

  private:
    void OnScoreEntityChanged();

    const RaceDataWrapper& _raceDataWrapper;
    IRaceView& _raceView;
    RaceBotWrapper _raceBotWrapper;
    std::shared_ptr<events::RacePlayer> _racePlayer;
    RaceBotWrapper::Field _entities, _sortedEntities;
    std::vector<engine::Connection> _scoreChanges;
    double _updatedSecond = 0;
    bool _isUpdating = false, _isChanged = false;
};

}  // namespace events
