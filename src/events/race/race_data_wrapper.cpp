#include "events/race/race_data_wrapper.h"

#include <algorithm>

#include "frame/moments.h"
#include "frame/time_utils.h"

namespace events {

RaceDataWrapper::RaceDataWrapper(std::vector<RaceOneTourConfig> leagues, int pointsToAdd,
                                 BotConfigCollection botsConfigCollection)
    : PointsToAdd(pointsToAdd),
      _leagues(std::move(leagues)),
      _botsConfigCollection(std::move(botsConfigCollection)) {
    _botsConfigCollection.Validate();
    UpdateEndTourTime();
}

const RaceOneTourConfig& RaceDataWrapper::CurrentTour() const {
    const int index = _leagueIndex;
    return index >= 0 && index < int(_leagues.size()) ? _leagues[size_t(index)] : _leagues.back();
}

const BotPreset* RaceDataWrapper::CurrentBotPreset() const {
    return _botsConfigCollection.GetByIdOrDefault(CurrentTour().PresetBotId);
}

frame::TimeSave RaceDataWrapper::StartTour() const {
    return frame::ReadStart(_startTour);
}

void RaceDataWrapper::ForgetTour() {
    _startTour.Delete();
    UpdateEndTourTime();
}

void RaceDataWrapper::UpdateEndTourTime() {
    _endTour = StartTour().AddSeconds(CurrentTour().DurationSeconds);
}

frame::TimeSave RaceDataWrapper::EndBreak() const {
    int longest = 0;
    for (const auto& tour : _leagues)
        for (int seconds : tour.BreakAfterSeconds) longest = std::max(longest, seconds);
    return frame::ReadEnd(_endBreak, longest);
}

void RaceDataWrapper::SetStartNowTime() {
    _startTour = frame::TimeUtils::NowTime();
    UpdateEndTourTime();
}

void RaceDataWrapper::IncrementLeagueIndex() {
    _leagueIndex += 1;
    _mergeCount.Delete();
    _attemptValue.Delete();
}

}  // namespace events
