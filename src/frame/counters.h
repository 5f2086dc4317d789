#pragma once

#include <functional>
#include <string>
#include <vector>

#include "frame/time_save.h"

namespace frame {

/// A moment stored as the JSON text of a TimeSave; unreadable text counts as none.
using SavedTimeText = SavedRecord<TimeSave>;

/// Counts what happened today and begins anew at 00:00 UTC. `Moment` is the type that stores the last time.
template <class Moment>
class DailyCounter {
  public:
    DailyCounter(std::string countKey, std::string timeKey)
        : _count(std::move(countKey)), _lastTime(std::move(timeKey)) {}
    int Count() const;
    void Increase() const;

  private:
    SavedIntWrapper _count;
    Moment _lastTime;
};

/// A value that climbs through a list with every use, and falls back to the first on the next day.
class TempInt {
  public:
    TempInt(std::vector<int> values, const std::string& saveKey);
    int GetValue() const;
    void Increase() const { _counter.Increase(); }

  private:
    std::vector<int> _values;
    DailyCounter<SavedTimeText> _counter;
};

/// How many rewarded ads may be watched a day: -1 as many as one likes, 0 none.
class RewardAdLimit {
  public:
    RewardAdLimit(int limitCount, const std::string& saveKey);
    virtual ~RewardAdLimit() = default;

    virtual int LimitCount() const { return _limitCount; }
    bool IsUnlimited() const { return LimitCount() == -1; }
    bool IsEnabled() const { return IsUnlimited() || LimitCount() > 0; }
    /// Also false when there is no limit: check IsUnlimited first.
    bool IsAvailable() const { return IncreaseCount() < LimitCount(); }
    int IncreaseCount() const { return _counter.Count(); }
    virtual void Increase();

  protected:
    void RecordView() { _counter.Increase(); }

  private:
    int _limitCount;
    DailyCounter<SavedTimeSaveWrapper> _counter;
};

/// The limit of energy for ads. The limit is read anew each time, and views are counted even while there is
/// none.
class EnergyRewardAdLimit : public RewardAdLimit {
  public:
    EnergyRewardAdLimit(const std::string& saveKey, std::function<int()> currentLimit)
        : RewardAdLimit(-1, saveKey), _currentLimit(std::move(currentLimit)) {}
    int LimitCount() const override { return _currentLimit(); }
    void Increase() override { RecordView(); }

  private:
    std::function<int()> _currentLimit;
};

/// Keeps at least this time between two occurrences. When the first one may not come at once, its gap is
/// twice as long.
class GapWrapper {
  public:
    GapWrapper(std::string saveKey, bool gapTestPassedByDefault)
        : _lastTime(std::move(saveKey)), _gapTestPassedByDefault(gapTestPassedByDefault) {}
    bool IsGapTestPassed(float gap) const;
    void UpdateGapSave() const;

  private:
    SavedTimeText _lastTime;
    bool _gapTestPassedByDefault;
};

namespace TryCounter {
/// Calls `tryCallback` until `exitCondition` holds, but at most `count` times. Returns whether it holds.
template <class Condition, class Callback>
bool TryCount(int count, const Condition& exitCondition, const Callback& tryCallback) {
    for (; count > 0; --count) {
        tryCallback();
        if (exitCondition()) return true;
    }
    return false;
}
}  // namespace TryCounter

}  // namespace frame
