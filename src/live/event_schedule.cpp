#include "live/event_schedule.h"

#include <algorithm>
#include <cctype>

#include "engine/enum_values.h"
#include "engine/utf8.h"

namespace live {

std::string ToText(UniqueEventType type) {
    return engine::ToText(type);
}

std::string RewardPlacement(UniqueEventType type, const std::string& prefix) {
    const std::string name = engine::Utf8::LowerCase(ToText(type));
    return prefix.empty() ? name : prefix + "_" + name;
}

EventSchedule EventSchedule::Plan(const UniqueEventInfo& row, const TimeSave& offlineStart, int endOffset) {
    const bool isOwnTime = row.OfflineTime && offlineStart;
    const TimeSave end = isOwnTime ? offlineStart.AddSeconds(row.OfflineTimeValue) : row.End;
    const TimeSave endingStart = end.AddSeconds(endOffset);
    return {row.Start.AddSeconds(-double(row.AnnouncementDuration)), row.Start, endingStart,
            endingStart.AddSeconds(row.EndingDuration)};
}

UniqueEventState EventSchedule::StateAt(const TimeSave& now, bool isStarted, bool isEnded) const {
    if (AnnouncementStart <= now && now < AnnouncementEnd) return UniqueEventState::Announcement;
    if (isEnded) return UniqueEventState::NotAvailable;
    if (EndingStart <= now && now < EndingEnd && isStarted) return UniqueEventState::Ending;
    if (AnnouncementEnd <= now && now < EndingStart) return UniqueEventState::Available;
    return UniqueEventState::NotAvailable;
}

TimeSave EventSchedule::StateStart(UniqueEventState state, const TimeSave& now,
                                   const TimeSave& offlineStart) const {
    switch (state) {
        case UniqueEventState::Announcement:
            return AnnouncementStart;
        case UniqueEventState::Available:
            return offlineStart ? offlineStart : AnnouncementEnd;
        case UniqueEventState::Ending:
            return EndingStart;
        default:
            return now < AnnouncementStart ? now : EndingEnd;
    }
}

TimeSave EventSchedule::StateEnd(UniqueEventState state, const TimeSave& now) const {
    switch (state) {
        case UniqueEventState::Announcement:
            return AnnouncementEnd;
        case UniqueEventState::Available:
            return EndingStart;
        case UniqueEventState::Ending:
            return EndingEnd;
        default:
            return now < AnnouncementStart ? AnnouncementStart : EndingEnd;
    }
}

}  // namespace live
