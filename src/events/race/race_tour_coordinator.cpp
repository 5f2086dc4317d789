/*
 * Keeps the racers of a tour ranked and turns their scores into screen updates and a final result.
 * CreateEntities subscribes to each racer, and a changed score leads to a new ranking and one call
 * to the race view. The racers must exist before InitializeRaceView, which sets up the lanes and
 * then sends the first scores.
 */
#include "events/race/race_tour_coordinator.h"

#include <algorithm>
#include <cmath>

#include "frame/time_utils.h"

namespace events {

RaceTourCoordinator::RaceTourCoordinator(const RaceDataWrapper& raceDataWrapper, int playerIconsCount,
                                         IRaceView& raceView, engine::Random& random)
    : _raceDataWrapper(raceDataWrapper), _raceView(raceView), _raceBotWrapper(playerIconsCount, random) {}

void RaceTourCoordinator::CreateEntities(bool isNewRace) {
    _entities = _raceBotWrapper.GetBots(_raceDataWrapper, isNewRace, _racePlayer);
    // Drops the subscriptions to the former racers before the new ones are added.
    _scoreChanges.clear();
    for (const auto& racer : _entities)
        _scoreChanges.push_back(racer->OnScoreChanged.Subscribe([this] { OnScoreEntityChanged(); }));
    _sortedEntities = _entities;
    // Lets the next UpdateBots run even within the second of the last update.
    _updatedSecond = 0;
    SortEntities();
}

void RaceTourCoordinator::SortEntities() {
    if (_sortedEntities.size() < 2) return;
    // Racers that compare as equal keep their order, so they don't swap places from one update to
    // the next.
    std::ranges::stable_sort(
        _sortedEntities, [](const auto& one, const auto& other) { return one->CompareTo(other.get()) < 0; });
    const size_t prizePlaces = _raceDataWrapper.CurrentTour().Rewards.size();
    // Position counts from 1: with three prizes, indices 0 to 2 become places 1 to 3 and are prize
    // places.
    for (size_t i = 0; i < _sortedEntities.size(); ++i) {
        _sortedEntities[i]->Position = int(i) + 1;
        _sortedEntities[i]->IsPrizePosition = i < prizePlaces;
    }
}

bool RaceTourCoordinator::IsEndRace() const {
    if (_racePlayer && _racePlayer->IsTargetScore()) return true;
    if (frame::TimeUtils::Now() >= _raceDataWrapper.EndTour().Date()) return true;
    // The player has not arrived at this point, so these are rivals.
    const auto arrived = std::ranges::count_if(_entities, [](const auto& r) { return r->IsTargetScore(); });
    return size_t(arrived) >= _raceDataWrapper.CurrentTour().Rewards.size();
}

EndTourResponse RaceTourCoordinator::GetEndTourResponse() {
    // After a restart the stored state can ask for a result before any racers exist, so they are
    // created as those of a running race.
    if (!_racePlayer) CreateEntities(false);
    SortEntities();
    const int position = _racePlayer->Position;
    // A prize place alone is not enough, the target must be reached too. IsPrizePosition also
    // keeps the index below within Rewards.
    if (_racePlayer->IsPrizePosition && _racePlayer->IsTargetScore())
        return {RewardResponseState::Available, position,
                &_raceDataWrapper.CurrentTour().Rewards[size_t(position) - 1]};
    const bool isTimeOver = frame::TimeUtils::Now() >= _raceDataWrapper.EndTour().Date();
    return {isTimeOver ? RewardResponseState::TourTimeOver : RewardResponseState::NotTakePrizePlace,
            position};
}

void RaceTourCoordinator::OnScoreEntityChanged() {
    // While the bots are being updated, changes are only noted; UpdateBots then sends them to the
    // view together.
    if (_isUpdating) {
        _isChanged = true;
        return;
    }
    SortEntities();
    RaceViewUpdatableData data{_raceDataWrapper.CurrentTour().TargetScore, _racePlayer};
    for (const auto& racer : _entities)
        data.EntitiesData.push_back({racer->Id, racer, racer->IsPrizePosition});
    TourPanelType type = TourPanelType::ActiveTour;
    if (IsEndRace())
        type = GetEndTourResponse().State == RewardResponseState::Available ? TourPanelType::Win
                                                                            : TourPanelType::Lose;
    _raceView.UpdateView(data, type);
}

void RaceTourCoordinator::InitializeRaceView(bool isNewRace) {
    const RaceOneTourConfig& tour = _raceDataWrapper.CurrentTour();
    RaceViewInitializingData data{
        tour.TourName, tour.TargetScore, _racePlayer, _raceDataWrapper.EndTour(), tour.Rewards, {}};
    for (const auto& racer : _entities)
        data.EntitiesData.push_back({racer->Id, racer, racer->Name(), racer->IconId()});
    isNewRace ? _raceView.InitializeNewRace(data) : _raceView.InitializeRace(data);
    // Must follow the initialization, which tells the view which racer has which lane.
    OnScoreEntityChanged();
    UpdateBots();
}

void RaceTourCoordinator::UpdateBots() {
    // Bots only change at whole seconds, so skip the frames in between.
    const double second = std::floor(frame::TimeUtils::Now());
    // Times 100.2 and 100.9 both give 100, so the second call returns; 101.0 goes on.
    if (std::exchange(_updatedSecond, second) == second) return;
    _isUpdating = true;
    _isChanged = false;
    _raceBotWrapper.UpdateScores();
    _isUpdating = false;
    if (_isChanged) OnScoreEntityChanged();
}

// Without the player, the next GetEndTourResponse would create the racers again.
void RaceTourCoordinator::Clear() {
    _raceBotWrapper.ClearBots();
    _entities.clear();
    _racePlayer = nullptr;
}

}  // namespace events
