#pragma once

#include "frame/time_save.h"

namespace events {

using frame::TimeSave;

namespace DailyTasksCycleRules {
constexpr size_t DaysCount = 7;
}

/// When the tasks of one day can be done: from midnight to midnight.
struct DailyTaskAvailabilityContext {
    int DayIndex = 0;  ///< 0 is Monday.
    TimeSave Start, End;
    /// How often the player can still log in before the week ends, once a day.
    int LogInsLeft = DailyTasksCycleRules::DaysCount;
};

/// A week of daily tasks goes from Monday to Sunday, in UTC.
namespace DailyTasksCycleSchedule {

TimeSave GetWeekStart(const TimeSave& now);
TimeSave GetCycleEndTime(const TimeSave& cycleStartedAt);
/// 0 to 6, also before the week has begun and after its end.
int GetCurrentDayIndex(const TimeSave& cycleStartedAt, const TimeSave& now);
/// Whether it lies so far ahead that only a wrong clock can have begun it.
bool IsFromWrongClock(const TimeSave& cycleStartedAt, const TimeSave& now);
/// At most one log-in counts for each day. One from tomorrow keeps the day blocked, as after a clock that was
/// a little ahead; one from further on does not.
bool IsNewLogin(const TimeSave& lastLoginAt, const TimeSave& now);

}  // namespace DailyTasksCycleSchedule

}  // namespace events
