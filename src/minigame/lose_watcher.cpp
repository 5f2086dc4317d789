/*
 * Decides when the game is lost: a fruit above the line of a full box starts a timer, and the
 * loose action runs when it ends. Update drives this and also works out the warning for fruits
 * that lie across the line.
 */
#include "minigame/lose_watcher.h"

namespace minigame {

FruitMergeLooseStateWrapper::FruitMergeLooseStateWrapper(std::function<void()> looseAction)
    : _looseAction(std::move(looseAction)) {
    // The callback holds this, so the object has to stay at its address.
    _looseTimer.OnEnd = [this] {
        _isLoose = true;
        _looseAction();
    };
}

void FruitMergeLooseStateWrapper::Update(float deltaTime, bool isFull, float line,
                                         const std::vector<FruitInBox>& fruits) {
    if (_isLoose) return;
    _looseTimer.Tick(deltaTime);
    // Checked again because the tick may have just ended the timer, and then no new state should
    // be worked out.
    if (_isLoose) return;
    bool isAnyAbove = false;
    _isWarning = false;
    if (isFull)
        for (const FruitInBox& fruit : fruits) {
            const LinePlace place = PlaceAtLine(fruit, line);
            isAnyAbove = isAnyAbove || place == LinePlace::Above;
            _isWarning = _isWarning || (place == LinePlace::Across && fruit.isAvailable);
        }
    // The time must pass without a break: one update with nothing above the line, or with the box
    // not full, cancels it. A running timer isn't restarted, or it would begin anew on each update
    // and never end.
    if (!isAnyAbove)
        _looseTimer.Break();
    else if (!_looseTimer.TimerStarted())
        _looseTimer.Restart();
}

}  // namespace minigame
