#pragma once

#include <string>

#include "config/condition.h"
#include "frame/time_save.h"
#include "frame/unique_events.h"

/// What all timed live events share: rows of the configuration, their schedule, their stored state, and the
/// places, pop-ups and passes through which they show themselves. What makes one event different from another
/// is in its folder of events/.
namespace live {

using frame::TimeSave;
using frame::UniqueEventState;

/// Stored in the rows.
enum class UniqueEventType {
    BigStickerBook,
    PiggyBank,
    EndlessOffer,
    FallStickersEvent,
    Flowers,
    BigSpecialStickerBook,
    StoryLine,
    RaceEvent,
    StoryLineSpecial,
    DailyTasks,
    ProgressRoad
};
/// "PiggyBank"; the number for a type without a name.
std::string ToText(UniqueEventType type);
/// Names the source of a reward: "free_piggybank", or "piggybank" without a prefix.
std::string RewardPlacement(UniqueEventType type, const std::string& prefix = "");

/// One run of an event, as the remote configuration plans it. Times are UTC, lengths seconds.
struct UniqueEventInfo {
    std::string Id;             ///< Of this run: what the run stores carries it.
    std::string UniqueEventId;  ///< Of its contents; each kind reads it in its own way.
    live::UniqueEventType UniqueEventType = live::UniqueEventType::BigStickerBook;
    TimeSave Start, CriticalStart;  ///< After CriticalStart no player can start it any more.
    bool OfflineTime = false;       ///< It runs for OfflineTimeValue from the player's own start on.
    float OfflineTimeValue = 0;
    TimeSave End;
    float AnnouncementDuration = 0, EndingDuration = 0;
    int AccessibilityLevel = 0;  ///< The player's level from which on the event is open.
    config::ConditionWrapper IsCanStart = config::ConditionWrapper::None();
    RECORD(Id, UniqueEventId, UniqueEventType, Start, CriticalStart, OfflineTime, OfflineTimeValue, End,
           AnnouncementDuration, EndingDuration, AccessibilityLevel, IsCanStart)
    USABLE(AsDuration(OfflineTimeValue), AsDuration(AnnouncementDuration), AsDuration(EndingDuration))
};

/// When one run is announced, available and ending: here is decided when an event begins and ends. The rules
/// have no clock of their own; every question names its moment.
struct EventSchedule {
    TimeSave AnnouncementStart, AnnouncementEnd, EndingStart, EndingEnd;

    /// `offlineStart` is the player's own start of an event with OfflineTime; none before that.
    static EventSchedule Plan(const UniqueEventInfo& row, const TimeSave& offlineStart, int endOffset);

    /// An event that the player never started has no ending; after its end it can only be announced.
    UniqueEventState StateAt(const TimeSave& now, bool isStarted, bool isEnded) const;
    TimeSave StateStart(UniqueEventState state, const TimeSave& now, const TimeSave& offlineStart) const;
    TimeSave StateEnd(UniqueEventState state, const TimeSave& now) const;
};

}  // namespace live
