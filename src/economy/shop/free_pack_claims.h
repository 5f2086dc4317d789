#pragma once

#include "frame/time_save.h"

namespace economy {

/// A part of one day, the end not included.
struct TimeSegment {
    frame::TimeSave Start, End;
    bool Contains(const frame::TimeSave& time) const { return Start <= time && time < End; }
    bool operator==(const TimeSegment&) const = default;
};
/// The day, UTC, cut into equal parts at whole seconds: the one in which the time lies.
TimeSegment GetCurrentTimeSegment(const frame::TimeSave& now, int segmentsPerDay);

/// When a free pack was last taken. It can be taken once in every part of a day.
class FreePackClaims {
  public:
    FreePackClaims(int packId, int segmentsPerDay);

    bool IsAvailable() const;
    /// When it can be taken again.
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
