/*
 * Works out the state of one event run from its saves, its row, the player's level and the clock.
 * Construction plans a schedule, and the queries compare it with the present moment. The schedule
 * doesn't follow the saves or the row by itself, so whatever moves the run's times changes those
 * first and then replaces the schedule. The previewable kind gives its base a lifted level, while
 * its own checks ask for the real one.
 */
#include "live/event_wrapper.h"

#include <algorithm>

#include "frame/counters.h"
#include "frame/time_utils.h"
#include "live/as_started.h"
#include "live/battle_pass.h"

namespace live {

using frame::TimeUtils::NowTime;

UniqueEventWrapperRepository::UniqueEventWrapperRepository(const std::string& id)
    : IsStarted("unique_event_started_" + id),
      OfflineTimeStart("unique_event_offline_time_start_" + id),
      Seen("unique_event_seen_" + id),
      _isEnded("unique_event_ended_" + id),
      _overSince("unique_event_over_since_" + id) {
    // Older versions kept the date as one text.
    const frame::SavedTimeText older(OfflineTimeStart.Key());
    if (!older.IsHasSaves()) return;
    if (const TimeSave start = older.Value()) OfflineTimeStart = start;
    older.Delete();
}

// With no stored moment, IsEnded holds whatever the clock says.
void UniqueEventWrapperRepository::SetEnded() const {
    _isEnded = true;
    _overSince.Delete();
}

// If the clock is set back before the stored moment, IsEnded is false again until that moment has
// passed.
void UniqueEventWrapperRepository::SetOver() const {
    _isEnded = true;
    _overSince.SetNow();
}

void UniqueEventWrapperRepository::SetUnderWay() const {
    _isEnded = false;
    _overSince.Delete();
}

void UniqueEventWrapperRepository::ClearSaves() const {
    IsStarted = false;
    SetUnderWay();
    OfflineTimeStart.Delete();
    Seen.Delete();
}

UniqueEventWrapper::UniqueEventWrapper(EventRow row, LevelGetter level)
    : _row(std::move(row)),
      _level(std::move(level)),
      _repository(_row->Id),
      _endOffset("end_event_offset" + _row->Id) {
    _row->UniqueEventId = AsStarted(_row->Id, "contents", _row->UniqueEventId);
    Initialize();
}

void UniqueEventWrapper::Initialize() {
    // A player who joins during the announcement starts when the event does, so the stored start may lie
    // ahead.
    const double untilStart = std::max(0.0, -_row->Start.SecondsToNow());
    _schedule =
        EventSchedule::Plan(*_row, frame::ReadEnd(_repository.OfflineTimeStart, untilStart), _endOffset);
}

// A started run has an AccessibilityLevel of 0 and can't be missed, so neither a raised level nor
// a late hour closes it here.
UniqueEventState UniqueEventWrapper::State() const {
    if (_level() < AccessibilityLevel()) return UniqueEventState::NotAvailable;
    const UniqueEventState state = _schedule.StateAt(NowTime(), IsStarted(), IsEnded());
    const bool isMissed = state == UniqueEventState::Available && !IsStarted() && IsTooLateToStart();
    return isMissed ? UniqueEventState::NotAvailable : state;
}

// A row with OfflineTime, or without a valid CriticalStart, sets no limit. At the exact critical
// moment the run may still start.
bool UniqueEventWrapper::IsTooLateToStart() const {
    return !_row->OfflineTime && _row->CriticalStart.IsValid() && NowTime() > _row->CriticalStart;
}

// The ending phase still counts, since the limit is EndingEnd and not EndingStart.
bool UniqueEventWrapper::IsUnderWay() const {
    return IsStarted() && !IsEnded() && NowTime() < _schedule.EndingEnd;
}

TimeSave UniqueEventWrapper::GetEventStateStartTime(UniqueEventState state) const {
    return _schedule.StateStart(state, NowTime(),
                                _row->OfflineTime ? _repository.OfflineTimeStart.Value() : TimeSave());
}

TimeSave UniqueEventWrapper::GetEventStateEndTime(UniqueEventState state) const {
    return _schedule.StateEnd(state, NowTime());
}

double UniqueEventWrapper::CalculateSecondsUntilChangeState() const {
    return GetEventStateEndTime(State()).Date() - NowTime().Date();
}

double UniqueEventWrapper::CalculateCurrentStateDuration() const {
    const UniqueEventState state = State();
    return GetEventStateEndTime(state).Date() - GetEventStateStartTime(state).Date();
}

bool UniqueEventWrapper::IsSeenWithin(double seconds) const {
    // The age of the present state caps the span. Asked for 3600 seconds in a state that began 600
    // seconds ago, an event seen 900 seconds ago gives false, and one seen 300 seconds ago gives
    // true.
    return _repository.Seen.SecondsAgo() <= std::min(seconds, GetEventStateStartTime(State()).SecondsToNow());
}

bool UniqueEventWrapper::IsAvailableDuring(const TimeSave& start, const TimeSave& end) const {
    return !IsEnded() && (IsStarted() || !IsTooLateToStart()) && IsPlayerReachedAccessibilityLevel() &&
           IsCanCreateView() && _schedule.AnnouncementEnd <= start && _schedule.EndingStart >= end;
}

bool UniqueEventWrapper::IsHasReward() const {
    return Pass() && BattlePassModel(*Pass()).HasUncollectedRewards();
}

bool UniqueEventWrapper::TrySetStarted() {
    if (IsStarted() || !IsCanSetStarted()) return false;
    // Check this first: the next call stores the player's own start, which nothing changes afterwards.
    if (!_row->IsCanStart.IsNone() && !_row->IsCanStart.IsTrue()) return false;
    if (!CalculateIsCanStartByCriticalStartTime()) return false;
    SetStarted();
    return true;
}

// Despite its name this writes: with OfflineTime it stores the player's own start and plans again
// from it. A start that is already stored is refused, so it can't be moved. During the
// announcement the stored moment is the announcement's end.
bool UniqueEventWrapper::CalculateIsCanStartByCriticalStartTime() {
    if (!_row->OfflineTime) return !IsTooLateToStart();
    if (_repository.OfflineTimeStart.IsHasSaves()) return false;
    _repository.OfflineTimeStart = std::max(NowTime(), _schedule.AnnouncementEnd);
    Initialize();
    return true;
}

void UniqueEventWrapper::ExtendDuration(int seconds) {
    // The store may have answered only after the end. What was bought begins now.
    const double late = std::max(0.0, NowTime().Date() - _schedule.EndingStart.Date());
    // Bought 100 seconds after the end, 3600 seconds add 3700 to the offset, so the time already
    // lost isn't taken from the purchase. Before the end, late is 0.
    _endOffset += frame::SafeSum(seconds, int64_t(late));
    // The run may have been settled while the store was still asked for more time.
    _repository.SetUnderWay();
    Initialize();
}

void UniqueEventWrapper::Forget() {
    _repository.ClearSaves();
    _endOffset.Delete();
}

void UniqueEventWrapper::SetDuration(int seconds) {
    _row->Start = NowTime();
    _row->End = _row->CriticalStart = _row->Start.AddSeconds(seconds);
    // The old offset and the player's own start must be gone before planning, or they would enter
    // the new schedule.
    Forget();
    Initialize();
    SetStarted();
}

void UniqueEventWrapper::RestartSchedule(const TimeSave& start, const TimeSave& end) {
    // Ask before Forget, which clears IsStarted and so brings back the row's level. A player of
    // level 5 who had started an event now asking for level 10 would otherwise be shut out.
    const bool isOpen = IsPlayerReachedAccessibilityLevel();
    Forget();
    _schedule = {start, start, end, end};
    if (isOpen) SetStarted();
}

PreviewableUniqueEventWrapper::PreviewableUniqueEventWrapper(EventRow row, LevelGetter level,
                                                             bool isPreviewSupported, int previewStartLevel)
    : UniqueEventWrapper(row,
                         [level, row, isPreviewSupported, previewStartLevel] {
                             // With a preview from level 2 and a required level of 10, a real
                             // level of 5 counts as 10, while 1 stays 1 and 12 stays 12.
                             const int real = level();
                             return isPreviewSupported && real >= previewStartLevel
                                        ? std::max(real, row->AccessibilityLevel)
                                        : real;
                         }),
      _realLevel(std::move(level)),
      _isPreviewSupported(isPreviewSupported),
      _previewStartLevel(previewStartLevel) {}

// The lifted level lets State report Available during a preview, so the real level must be tested
// here to keep such a player from starting.
bool PreviewableUniqueEventWrapper::IsCanSetStarted() const {
    return IsCanCreateView() && IsPlayerReachedAccessibilityLevel();
}

bool PreviewableUniqueEventWrapper::IsPreviewActive() const {
    return IsPreviewEnabled() && IsPlayerReachedPreviewLevel() && !IsPlayerReachedAccessibilityLevel();
}

bool PreviewableUniqueEventWrapper::IsCanCreateByLevel() const {
    return IsPreviewEnabled() ? IsPlayerReachedPreviewLevel() : IsPlayerReachedAccessibilityLevel();
}

std::string PreviewableUniqueEventWrapper::PreviewHintText() const {
    return "Event will start at " + std::to_string(AccessibilityLevel()) + " level";
}

}  // namespace live
