#include "events/daily_tasks/daily_tasks_calendar.h"

#include <algorithm>
#include <cmath>

#include "engine/time.h"

namespace events::DailyTasksCycleSchedule {

namespace {

/// Days since Monday, 29 December 1969.
int DayNumber(const TimeSave& time) {
    return int(std::floor(time.Date() / engine::Time::SecondsInDay)) + 3;
}

}  // namespace

TimeSave GetWeekStart(const TimeSave& now) {
    const int weekday = (DayNumber(now) % 7 + 7) % 7;
    return now.StartOfDay().AddDays(-weekday);
}

TimeSave GetCycleEndTime(const TimeSave& cycleStartedAt) {
    return cycleStartedAt.StartOfDay().AddDays(DailyTasksCycleRules::DaysCount);
}

int GetCurrentDayIndex(const TimeSave& cycleStartedAt, const TimeSave& now) {
    return std::clamp(DayNumber(now) - DayNumber(cycleStartedAt), 0,
                      int(DailyTasksCycleRules::DaysCount) - 1);
}

bool IsNewLogin(const TimeSave& lastLoginAt, const TimeSave& now) {
    if (!lastLoginAt) return true;
    const int days = DayNumber(now) - DayNumber(lastLoginAt);
    return days > 0 || days < -1;
}

}  // namespace events::DailyTasksCycleSchedule
