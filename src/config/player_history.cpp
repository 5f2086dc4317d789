/*
 * Keeps the install time and the times of recent starts in the preference store. InstallTime first
 * takes over a time in the older form, then stores the present one if there is still none. A start
 * raises the total and adds to a capped list.
 */
#include "config/player_history.h"

#include <algorithm>

#include "config/player_attributes.h"
#include "engine/time.h"
#include "frame/counters.h"
#include "frame/moments.h"
#include "frame/time_utils.h"

namespace config {

using AttributeNames::Time_From_Install;

bool TimeFromInstallMigrationWrapper::TryMigrate() const {
    const frame::SavedTimeText older(Time_From_Install);
    if (!older.IsHasSaves() || _isComplete) return false;
    const frame::TimeSave now = frame::TimeUtils::NowTime(), before = older.Value();
    const frame::SavedTimeSaveWrapper installed(Time_From_Install, now);
    // An invalid old text counts as now. Of an old 3 May and a saved 10 May, 3 May stays.
    installed = std::min(before.IsValid() ? before : now, installed.Value());
    _isComplete = true;
    return true;
}

frame::TimeSave InstallTime() {
    // Has to come first, otherwise a new player's time would be stored and returned although an
    // older one exists.
    TimeFromInstallMigrationWrapper().TryMigrate();
    const frame::SavedTimeSaveWrapper installed(Time_From_Install);
    if (!installed.IsHasSaves()) installed = frame::TimeUtils::NowTime();
    return frame::ReadStart(installed);
}

void SessionsAmountRepository::IncrementSessionsAmount() {
    auto times = _sessionsTimes.Value();
    times.push_back(frame::TimeUtils::NowTime());
    // Old times go by number, not by age: the clock may be wrong.
    constexpr size_t Most = 100;
    // The 101st start drops the oldest entry, so SessionsAmountPerDay gives 100 at most, while the
    // total goes on counting.
    if (times.size() > Most) times.erase(times.begin(), times.end() - Most);
    _sessionsAmount += 1;
    _sessionsTimes.SetValue(times);
}

int SessionsAmountRepository::SessionsAmountPerDay() const {
    return int(std::ranges::count_if(_sessionsTimes.Value(), [](const auto& time) {
        return frame::SecondsSince(time) <= engine::Time::SecondsInDay;
    }));
}

}  // namespace config
