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

TimeSave ReadEnd(const TimeSave& stored, const std::string& key, double span) {
    const TimeSave latest = TimeUtils::NowTime().AddSeconds(span);
    // The clock may be the wrong one just now, so the stored moment stays and the guess stands beside it.
    const SavedTimeSaveWrapper guess(key + "_guess");
    if (!stored.IsValid() || stored <= latest) {
        if (guess.IsHasSaves()) guess.Delete();
        return stored;
    }
    const TimeSave guessed = guess;
    if (guessed.IsValid() && guessed <= latest) return guessed;
    guess = latest;
    return latest;
}

}  // namespace frame
