#pragma once

#include "frame/time_save.h"

namespace events {

using frame::TimeSave;

namespace DailyTasksCycleRules {
constexpr size_t DaysCount = 7;
}

/// The time in which the tasks of one day can be done: from midnight to midnight.
struct DailyTaskAvailabilityContext {
    int DayIndex = 0;  ///< 0 is Monday.
    TimeSave Start, End;
    /// How many log-ins are still possible before the week ends, one for each day.
    int LogInsLeft = DailyTasksCycleRules::DaysCount;
};

/// A week of daily tasks goes from Monday to Sunday, in UTC.
namespace DailyTasksCycleSchedule {

TimeSave GetWeekStart(const TimeSave& now);
TimeSave GetCycleEndTime(const TimeSave& cycleStartedAt);
/// 0 to 6, also before the week has begun and after its end.
int GetCurrentDayIndex(const TimeSave& cycleStartedAt, const TimeSave& now);
/// Whether a log-in counts now; only one counts for each day. If the last one lies up to a day in the future,
/// since the clock was a little ahead, none counts until then. A last one further ahead is ignored.
bool IsNewLogin(const TimeSave& lastLoginAt, const TimeSave& now);

}  // namespace DailyTasksCycleSchedule

}  // namespace events
