#include "config/player_history.h"

#include <algorithm>

#include "config/player_attributes.h"
#include "frame/moments.h"
#include "frame/time_utils.h"

namespace config {

frame::TimeSave InstallTime() {
    frame::SavedTimeSaveWrapper installed(AttributeNames::Time_From_Install);
    if (!installed.IsHasSaves()) installed = frame::TimeUtils::NowTime();
    return frame::ReadStart(installed);
}

void SessionsAmountRepository::IncrementSessionsAmount() {
    auto times = _sessionsTimes.Value();
    times.push_back(frame::TimeUtils::NowTime());
    _sessionsAmount += 1;
    _sessionsTimes.SetValue(times);
}

int SessionsAmountRepository::SessionsAmountPerDay() const {
    auto yesterday = frame::TimeUtils::NowTime().AddDays(-1);
    return int(std::ranges::count_if(_sessionsTimes.Value(),
                                     [&](const auto& time) { return time.IsValid() && time >= yesterday; }));
}

}  // namespace config
