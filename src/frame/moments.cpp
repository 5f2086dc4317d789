#include "frame/moments.h"

#include <algorithm>
#include <limits>

#include "engine/time.h"
#include "frame/time_calculates.h"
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

double UnconfirmedTime::SecondsLeft() const {
    constexpr float Most = 36'500.0f * engine::Time::SecondsInDay;
    // A game that was killed may have forgotten some of the time that it saw.
    const int64_t used = std::max(int64_t(0), int64_t(TimeCalculates::SeenTime()) - _since);
    return std::clamp(_seconds - float(used), 0.0f, Most);
}

void UnconfirmedTime::Add(double seconds, double secondsBefore) const {
    _seconds = float(SecondsLeft() + seconds);
    _since = SafeSum(TimeCalculates::SeenTime(), int64_t(secondsBefore));
}

void UnconfirmedTime::Delete() const {
    _seconds.Delete();
    _since.Delete();
}

}  // namespace frame
