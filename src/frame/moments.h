#pragma once

#include "frame/time_save.h"

/// Stored moments, read with care: a device's clock may have been wrong for a while when they were stored.
namespace frame {

/// Whole seconds since something happened last. A time in the future counts as never, and never is endlessly
/// long ago.
double SecondsSince(const TimeSave& lastTime);

/// When something happened last.
class LastTime {
  public:
    explicit LastTime(std::string key) : _time(std::move(key)) {}
    double SecondsAgo() const { return SecondsSince(_time); }
    void SetNow() const;

  private:
    SavedTimeSaveWrapper _time;
};

/// The end of something that takes `span` seconds. An end that is further away was stored while the device's
/// clock was ahead, so it is moved to `span` from now.
TimeSave ReadEnd(const SavedTimeSaveWrapper& end, double span);
/// The beginning of something that is under way: now at the latest.
inline TimeSave ReadStart(const SavedTimeSaveWrapper& start) {
    return ReadEnd(start, 0);
}

}  // namespace frame
