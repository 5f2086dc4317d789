#include "frame/moments.h"

#include <limits>

#include "frame/time_utils.h"

namespace frame {

double SecondsSince(const TimeSave& lastTime) {
    const double now = TimeUtils::NowTime().Date();
    const bool isNever = !lastTime.IsValid() || lastTime.Date() > now;
    return isNever ? std::numeric_limits<double>::infinity() : now - lastTime.Date();
}

void LastTime::SetNow() const {
    _time.SetValue(TimeUtils::NowTime());
}

TimeSave ReadEnd(const SavedTimeSaveWrapper& end, double span) {
    const TimeSave stored = end, latest = TimeUtils::NowTime().AddSeconds(span);
    if (!stored.IsValid() || stored <= latest) return stored;
    end.SetValue(latest);
    return latest;
}

}  // namespace frame
