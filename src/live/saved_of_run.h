#pragma once

#include <functional>
#include <optional>

#include "live/event_wrapper.h"

namespace live {

/// A value that belongs to one run of an event, although all runs share its key: the run's id is stored
/// beside it. A run that has stored nothing yet reads the fallback, while the earlier run's value stays
/// stored. So a clock that is ahead for a moment shows the next run, but costs the present one nothing.
template <class T>
class SavedOfRun {
  public:
    SavedOfRun(const UniqueEventWrapper& event, const std::string& key, T fallback = {})
        : _value(key, fallback), _owner(key + "_run"), _run(event.Id()), _fallback(std::move(fallback)) {
        // Older versions stored no run: the value belongs to the run under way.
        if (_value.IsHasSaves() && !_owner.IsHasSaves() && event.IsUnderWay()) _owner = _run;
    }
    bool IsHasSaves() const { return _value.IsHasSaves() && _owner.Value() == _run; }
    T Value() const { return IsHasSaves() ? _value.Value() : _fallback; }
    operator T() const { return Value(); }
    const SavedOfRun& operator=(const T& value) const {
        _owner = _run;
        _value = value;
        return *this;
    }
    /// Stays at the end of its range instead of wrapping around.
    const SavedOfRun& operator+=(int more) const { return *this = frame::SafeSum(Value(), more); }
    /// Leaves the value of another run alone.
    void Delete() const {
        if (IsHasSaves()) _value.Delete();
    }

  private:
    frame::Saved<T> _value;
    frame::SavedStringWrapper _owner;
    std::string _run;
    T _fallback;
};

/// For a record that names its run, under a key that all runs share; call this before it is read. The record
/// of the run before stays beside it: a wrong clock or plan may show another run for a while.
template <class T>
void ChangeRun(const frame::SavedStringWrapper& record, std::string T::*owner, const std::string& run) {
    const frame::SavedStringWrapper before(record.Key() + "_before");
    const std::string text = record;
    std::string fault;
    const auto stored = frame::Salvage<T>(text, fault);
    if (!stored || (*stored).*owner == run) return;
    record = before.Value();
    before = text;
}

/// The contents that a run has for this player. They are chosen when the run begins and stay the same, but
/// the choice is stored only with the run's first progress.
class ChoiceOfRun {
  public:
    ChoiceOfRun(const UniqueEventWrapper& event, const std::string& key, std::function<int()> choose)
        : _stored(event, key), _choose(std::move(choose)) {}
    int Value() const {
        if (_stored.IsHasSaves()) return _stored;
        if (!_chosen) _chosen = _choose();
        return *_chosen;
    }
    void Store() const { _stored = Value(); }
    /// Forgets the choice: by the next run other contents may suit the player.
    void Forget() {
        _stored.Delete();
        _chosen.reset();
    }

  private:
    SavedOfRun<int> _stored;
    std::function<int()> _choose;
    mutable std::optional<int> _chosen;
};

/// The id of the first contents whose condition holds, or 1.
template <class Contents>
int ChooseId(const Contents& contents) {
    for (const auto& one : contents)
        if (one.ExpressionCondition.IsTrue()) return one.Id;
    return 1;
}

}  // namespace live
