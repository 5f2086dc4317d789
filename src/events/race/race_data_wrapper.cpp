#include "events/race/race_data_wrapper.h"

#include <algorithm>

#include "frame/moments.h"
#include "frame/time_utils.h"
#include "live/as_started.h"

namespace events {

RaceDataWrapper::RaceDataWrapper(std::vector<RaceOneTourConfig> leagues, int pointsToAdd,
                                 BotConfigCollection botsConfigCollection)
    : PointsToAdd(pointsToAdd),
      _leagues(std::move(leagues)),
      _botsConfigCollection(std::move(botsConfigCollection)) {
    ReadTour();
}

void RaceDataWrapper::ReadTour() {
    const size_t index = std::min(size_t(_leagueIndex.Value()), _leagues.size() - 1);
    const bool hasBegun = _startTour.IsHasSaves();
    _tour = live::AsBegun("race_tour", hasBegun, _leagues[index]);
    const BotPreset* rivals = _botsConfigCollection.GetByIdOrDefault(_tour.PresetBotId);
    _rivals = live::AsBegun("race_rivals", hasBegun, rivals ? *rivals : BotPreset());
    _rivals.Validate();
    _endTour = StartTour().AddSeconds(_tour.DurationSeconds);
}

frame::TimeSave RaceDataWrapper::StartTour() const {
    return frame::ReadStart(_startTour);
}

void RaceDataWrapper::ForgetTour() {
    _startTour.Delete();
    ReadTour();
}

frame::TimeSave RaceDataWrapper::EndBreak() const {
    int longest = 0;
    for (const auto& tour : _leagues)
        for (int seconds : tour.BreakAfterSeconds) longest = std::max(longest, seconds);
    return frame::ReadEnd(_endBreak, longest);
}

void RaceDataWrapper::SetStartNowTime() {
    ForgetTour();
    _startTour = frame::TimeUtils::NowTime();
    ReadTour();
}

void RaceDataWrapper::IncrementLeagueIndex() {
    _leagueIndex += 1;
    _mergeCount.Delete();
    _attemptValue.Delete();
    ReadTour();
}

}  // namespace events
