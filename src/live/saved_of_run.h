#pragma once

#include <functional>
#include <optional>

#include "live/event_wrapper.h"

namespace live {

/// All runs of an event share a key, which holds the value of one of them. This gives it to another run. The
/// value from before is kept under the key and its run's name, and comes back when it is that run's turn
/// again: a clock that is wrong for a while shows another run, but costs the present one nothing.
template <class T>
void ChangeRun(const frame::Saved<T>& shared, const std::string& from, const std::string& to) {
    if (from == to) return;
    const frame::Saved<T> kept(shared.Key() + "_" + from), mine(shared.Key() + "_" + to);
    if (shared.IsHasSaves()) kept = shared.Value();
    shared.Delete();
    if (!mine.IsHasSaves()) return;
    shared = mine.Value();
    mine.Delete();
}

/// The same for a record that names its run. Call this before it is read.
template <class T>
void ChangeRun(const frame::SavedStringWrapper& record, std::string T::*owner, const std::string& run) {
    std::string fault;
    if (const auto stored = frame::Salvage<T>(record.Value(), fault))
        ChangeRun(record, (*stored).*owner, run);
}

/// A value that belongs to one run of an event, although all runs share its key: the run's id is stored
/// beside it. A run that has stored nothing yet reads the fallback.
template <class T>
class SavedOfRun {
  public:
    SavedOfRun(const UniqueEventWrapper& event, const std::string& key, T fallback = {})
        : _value(key, fallback),
          _owner(key + "_run"),
          _kept(key + "_" + event.Id(), fallback),
          _run(event.Id()) {
        // Older versions stored no run: the value belongs to the run under way.
        if (_value.IsHasSaves() && !_owner.IsHasSaves() && event.IsUnderWay()) _owner = _run;
    }
    bool IsHasSaves() const { return Mine().IsHasSaves(); }
    T Value() const { return Mine(); }
    operator T() const { return Value(); }
    /// Gives the shared key to this run.
    void TakeKey() const {
        ChangeRun(_value, _owner, _run);
        _owner = _run;
    }
    const SavedOfRun& operator=(const T& value) const {
        TakeKey();
        _value = value;
        return *this;
    }
    /// Stays at the end of its range instead of wrapping around.
    const SavedOfRun& operator+=(int more) const { return *this = frame::SafeSum(Value(), more); }
    /// Stores the value, but leaves the shared key to the run that is played.
    void SetAside(const T& value) const {
        LeaveOldValue();
        Mine() = value;
    }
    /// Leaves the values of other runs alone.
    void Delete() const {
        LeaveOldValue();
        Mine().Delete();
    }

  private:
    /// A value without an owner is that of an older run: this one must not take it over later.
    void LeaveOldValue() const {
        if (!_owner.IsHasSaves()) _owner = std::string();
    }
    const frame::Saved<T>& Mine() const { return _owner.Value() == _run ? _value : _kept; }

    frame::Saved<T> _value;
    frame::SavedStringWrapper _owner;
    frame::Saved<T> _kept;
    std::string _run;
};

/// The contents that a run has for this player. They are chosen when the run starts and stay the same.
class ChoiceOfRun {
  public:
    ChoiceOfRun(const UniqueEventWrapper& event, const std::string& key, std::function<int()> choose)
        : _stored(event, key), _choose(std::move(choose)) {}
    int Value() const {
        if (_stored.IsHasSaves()) return _stored;
        if (!_chosen) _chosen = _choose();
        return *_chosen;
    }
    /// Call it when the run starts: by then other contents may suit the player than at the last look.
    void Choose() const { _stored.SetAside(_choose()); }
    /// Call it with each progress: the shared key belongs to the run that is played.
    void Store() const { _stored = Value(); }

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
