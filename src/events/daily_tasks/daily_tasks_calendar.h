#pragma once

#include "frame/time_save.h"

namespace events {

using frame::TimeSave;

namespace DailyTasksCycleRules {
constexpr size_t DaysCount = 7;
}

/// One day of a week, from midnight to midnight.
struct DailyTaskAvailabilityContext {
    int DayIndex = 0;  ///< 0 is Monday.
    TimeSave Start, End;
};

/// A week of daily tasks goes from Monday to Sunday, in UTC.
namespace DailyTasksCycleSchedule {

TimeSave GetWeekStart(const TimeSave& now);
TimeSave GetCycleEndTime(const TimeSave& cycleStartedAt);
/// 0 to 6, also before the week has begun and after its end.
int GetCurrentDayIndex(const TimeSave& cycleStartedAt, const TimeSave& now);
DailyTaskAvailabilityContext GetDay(int dayIndex, const TimeSave& cycleStartedAt);
/// At most one log-in counts for each day. One from tomorrow keeps the day blocked, as after a clock that was
/// a little ahead; one from further on does not.
bool IsNewLogin(const TimeSave& lastLoginAt, const TimeSave& now);

}  // namespace DailyTasksCycleSchedule

}  // namespace events
