#pragma once

#include <cmath>

#include "frame/time_save.h"

/// Reads stored moments with care: the device's clock may have been wrong when they were stored.
namespace frame {

/// Whole seconds since something happened last. A time in the future counts as never; for never the answer is
/// infinite.
double SecondsSince(const TimeSave& lastTime);

/// When something happened last.
class LastTime {
  public:
    explicit LastTime(std::string key) : _time(std::move(key)) {}
    /// Also false for a time in the future, until that has come.
    bool IsPast() const { return !std::isinf(SecondsAgo()); }
    bool IsHasSaves() const { return _time.IsHasSaves(); }
    double SecondsAgo() const { return SecondsSince(_time); }
    void SetNow() const;
    void Delete() const { _time.Delete(); }

  private:
    SavedTimeSaveWrapper _time;
};

/// The end of something that takes `span` seconds. An end further away was stored while the device's clock
/// was ahead, or the clock is behind now. Until the stored end is possible again, the end counts as `span`
/// seconds from the moment when that was noticed.
TimeSave ReadEnd(const TimeSave& stored, const std::string& key, double span);
inline TimeSave ReadEnd(const SavedTimeSaveWrapper& end, double span) {
    return ReadEnd(end, end.Key(), span);
}
/// The beginning of something under way: now at the latest.
inline TimeSave ReadStart(const SavedTimeSaveWrapper& start) {
    return ReadEnd(start, 0);
}

/// Time that the player was given, such as a week without ads, while only the device's clock was known. Since
/// that may be wrong, the seconds are remembered until the network tells the time. Only those that the game
/// sees pass are used up.
class UnconfirmedTime {
  public:
    explicit UnconfirmedTime(const std::string& key)
        : _seconds(key + "_unconfirmed", 0, {0}), _since(key + "_unconfirmed_since") {}
    bool IsHasSaves() const { return _seconds.IsHasSaves(); }
    double SecondsLeft() const;
    /// They begin to pass when those are over that the player had before.
    void Add(double seconds, double secondsBefore = 0) const;
    void Delete() const;

  private:
    SavedFloatWrapper _seconds;
    SavedIntWrapper _since;  ///< By TimeCalculates::SeenTime, which no clock can falsify.
};

}  // namespace frame
