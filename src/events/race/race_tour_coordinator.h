#pragma once

#include "events/race/race_bot_wrapper.h"
#include "events/race/race_view_data.h"

namespace events {

enum class RewardResponseState { Available, TourTimeOver, NotTakePrizePlace };

/// What the tour has brought the player.
struct EndTourResponse {
    RewardResponseState State = RewardResponseState::Available;
    int PlayerPosition = 0;
    const RaceEventReward* Reward = nullptr;  ///< Only when there is one to take.
};

/// Owns the field of the present tour: ranks it, knows when the tour is over and what the player gets, and
/// keeps the race screen up to date.
class RaceTourCoordinator {
  public:
    /// Racers get icons below the count.
    RaceTourCoordinator(const RaceDataWrapper& raceDataWrapper, int playerIconsCount, IRaceView& raceView,
                        engine::Random& random = engine::Random::Shared());

    /// None between two tours.
    const std::shared_ptr<events::RacePlayer>& RacePlayer() const { return _racePlayer; }
    /// In the order of the race.
    const RaceBotWrapper::Field& SortedEntities() const { return _sortedEntities; }
    /// As they were made, the player among them.
    const RaceBotWrapper::Field& Entities() const { return _entities; }

    void CreateEntities(bool isNewRace);
    void InitializeRaceView(bool isNewRace);
    void SortEntities();
    /// Brings the bots to the present; the screen hears of it once.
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
