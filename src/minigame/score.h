#pragma once

#include "engine/signal.h"
#include "frame/saved.h"

namespace minigame {

/// The score of the present run and the best one, over all events. All objects of this class see the same
/// stored values.
class ScoreWrapper {
  public:
    static constexpr char CurrentKey[] = "fruit_merge_current_score";
    engine::Signal<> OnMaxValueUpdated;

    int CurrentValue() const { return _currentScore; }
    int MaxValue() const { return _maxScore; }
    /// The best score when the run began.
    int PreviousMaxValue() const { return _previousMaxValue; }
    bool IsNewRecord() const { return CurrentValue() == MaxValue() && PreviousMaxValue() < MaxValue(); }

    /// Ignores lower values. A score above the best one raises that, too.
    void UpdateCurrentValue(int value) {
        if (value <= CurrentValue()) return;
        _currentScore = value;
        if (MaxValue() < value) UpdateMaxValue(value);
    }
    /// Sets the best score, also to a lower value when the leaderboard says so.
    void UpdateMaxValue(int value) {
        _maxScore = value;
        OnMaxValueUpdated.Raise();
    }
    void UpdatePreviousMaxValue() { _previousMaxValue = MaxValue(); }
    /// Another run begins.
    void ResetCurrentValue() {
        ForgetCurrentValue();
        UpdatePreviousMaxValue();
    }
    /// The run is over, but the player still sees its result.
    void ForgetCurrentValue() { _currentScore.Delete(); }

  private:
    frame::SavedIntWrapper _currentScore{CurrentKey}, _maxScore{"fruit_merge_max_score"},
        _previousMaxValue{"fruit_merge_previous_max_score"};
};

}  // namespace minigame
