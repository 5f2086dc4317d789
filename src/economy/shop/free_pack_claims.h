#pragma once

#include "frame/time_save.h"

namespace economy {

/// A part of one day, the end not included.
struct TimeSegment {
    frame::TimeSave Start, End;
    bool Contains(const frame::TimeSave& time) const { return Start <= time && time < End; }
    bool operator==(const TimeSegment&) const = default;
};
/// Cuts the UTC day into equal parts at whole seconds. Returns the part that contains the time.
TimeSegment GetCurrentTimeSegment(const frame::TimeSave& now, int segmentsPerDay);

/// Remembers when a free pack was last taken. It can be taken once in every part of a day.
class FreePackClaims {
  public:
    FreePackClaims(int packId, int segmentsPerDay);

    bool IsAvailable() const;
    /// The time at which the pack can be taken again.
    frame::TimeSave Next() const;
    void Claim() const;

    /// Whether one of the two free packs has waited for a day or more; never for one that was never taken.
    static bool IsAnyWaiting();

  private:
    static frame::SavedTimeSaveWrapper SavedTime(int packId);
    frame::SavedTimeSaveWrapper _savedTime;
    int _segmentsPerDay;
};

/// Whether players are pointed to free packs at all.
bool IsShopTriggerLogicEnabled();

}  // namespace economy
