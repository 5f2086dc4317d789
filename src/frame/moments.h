#pragma once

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
    double SecondsAgo() const { return SecondsSince(_time); }
    void SetNow() const;

  private:
    SavedTimeSaveWrapper _time;
};

/// The end of something that takes `span` seconds. An end further away was stored while the device's clock
/// was ahead, so it is moved to `span` seconds from now.
TimeSave ReadEnd(const SavedTimeSaveWrapper& end, double span);
/// The beginning of something under way: now at the latest.
inline TimeSave ReadStart(const SavedTimeSaveWrapper& start) {
    return ReadEnd(start, 0);
}

}  // namespace frame
