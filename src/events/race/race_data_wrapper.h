#pragma once

#include "events/race/race_config.h"
#include "frame/time_save.h"

namespace events {

/// The player's progress in the race over all tours. All live events with a race share it.
class RaceDataWrapper {
  public:
    /// A race without tours cannot be run, so there is at least one.
    RaceDataWrapper(std::vector<RaceOneTourConfig> leagues, int pointsToAdd,
                    BotConfigCollection botsConfigCollection);

    const int PointsToAdd;
    /// Grows with every promotion. After the last tour, that tour is repeated.
    int LeagueIndex() const { return _leagueIndex; }
    /// The tour under way, as it was when it began; else the next one.
    const RaceOneTourConfig& CurrentTour() const { return _tour; }
    /// The rivals of that tour. An unknown preset gives the first one, and none at all gives no rivals.
    const BotPreset& Rivals() const { return _rivals; }

    /// In the first year when no tour is under way.
    frame::TimeSave StartTour() const;
    frame::TimeSave EndTour() const { return _endTour; }
    void SetStartNowTime();
    /// The player has left the tour.
    void ForgetTour();
    frame::TimeSave EndBreak() const;
    void SetEndBreak(const frame::TimeSave& time) { _endBreak = time; }

    /// These two count within the present league.
    int AttemptValue() const { return _attemptValue; }
    int MergeCount() const { return _mergeCount; }
    void IncrementLeagueIndex();
    void IncrementAttemptCount() { _attemptValue += 1; }
    void IncrementMergeCount() { _mergeCount += 1; }

  private:
    void ReadTour();
    std::vector<RaceOneTourConfig> _leagues;
    BotConfigCollection _botsConfigCollection;
    RaceOneTourConfig _tour;
    BotPreset _rivals;
    frame::TimeSave _endTour;
    frame::SavedIntWrapper _leagueIndex{"race_league_index", 0, {0, 1'000'000}};
    frame::SavedTimeSaveWrapper _startTour{"race_start_tour_time", {1, 1, 1}};
    frame::SavedTimeSaveWrapper _endBreak{"race_end_break_time", {1, 1, 1}};
    frame::SavedIntWrapper _attemptValue{"race_attempt_value", 1};
    frame::SavedIntWrapper _mergeCount{"race_merge_count"};
};

}  // namespace events
