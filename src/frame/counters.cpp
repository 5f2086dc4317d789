/*
 * Counts uses per day and keeps gaps between events by comparing stored moments with the clock. No
 * DailyCounter is reset at midnight: Count reads an outdated number as 0, and the next Increase
 * overwrites it with 1. TempInt and RewardAdLimit build on that, while GapWrapper stores only a
 * moment.
 */
#include "frame/counters.h"

#include <algorithm>
#include <stdexcept>

#include "frame/time_utils.h"

namespace frame {

template <class Moment>
int DailyCounter<Moment>::Count() const {
    // What is stored stays, since the clock may be wrong just now.
    const TimeSave last = _lastTime.Value();
    return last.IsValid() && !TimeUtils::IsNeedResetGameBalance(last) ? _count.Value() : 0;
}

template <class Moment>
void DailyCounter<Moment>::Increase() const {
    _count = Count() + 1;
    _lastTime.SetValue(TimeUtils::NowTime());
}

template class DailyCounter<SavedTimeText>;
template class DailyCounter<SavedTimeSaveWrapper>;

TempInt::TempInt(std::vector<int> values, const std::string& saveKey)
    : _values(std::move(values)), _counter("IncreaseCount_" + saveKey, "LastIncreaseTime_" + saveKey) {
    if (_values.empty()) throw std::invalid_argument("no values for " + saveKey);
}

int TempInt::GetValue() const {
    // The last value holds once the list is used up: with 3 values, a count of 5 reads index 2.
    return _values[size_t(std::clamp(_counter.Count(), 0, int(_values.size()) - 1))];
}

RewardAdLimit::RewardAdLimit(int limitCount, const std::string& saveKey)
    : _limitCount(limitCount),
      _counter("IncreaseCountRewardLimit_" + saveKey, "LastIncreaseTimeRewardLimit_" + saveKey) {}

void RewardAdLimit::Increase() {
    if (!IsUnlimited()) RecordView();
}

bool GapWrapper::IsGapTestPassed(float gap) const {
    TimeSave now = TimeUtils::NowTime();
    // The stored time is at most one gap ahead. One further away comes from a clock that was wrong.
    const TimeSave stored = _lastTime.Value();
    // Without the default pass, a first test at time t with a gap of 60 stores t + 60. The
    // comparison below asks for more than 60 seconds since then, so it passes only after t + 120.
    // With the default pass, a moment far in the past is stored and the test passes at once.
    if (!_lastTime.IsHasSaves() || (stored.IsValid() && stored > now.AddSeconds(gap)))
        _lastTime.SetValue(now.AddSeconds(_gapTestPassedByDefault ? -2147483647.0 : gap));
    TimeSave last = _lastTime.Value();
    return now.AddSeconds(-gap) > (last.IsValid() ? last : now);
}

void GapWrapper::UpdateGapSave() const {
    _lastTime.SetValue(TimeUtils::NowTime());
}

}  // namespace frame
