#pragma once

#include <functional>
#include <vector>

#include "frame/timers.h"

namespace minigame {

/// A fruit's place, for the rules below.
struct FruitInBox {
    float bottom, top;
    /// False right after the drop, while the fruit still falls through the line.
    bool isAvailable;
};

/// Where a fruit lies, seen from the top line.
enum class LinePlace { Below, Across, Above };
inline LinePlace PlaceAtLine(const FruitInBox& fruit, float line) {
    if (fruit.bottom >= line) return LinePlace::Above;
    return fruit.top > line ? LinePlace::Across : LinePlace::Below;
}

/// Ends a run whose box is full ("loose" stands for "lose" here): as soon as fruits have lain entirely above
/// the line for five seconds without a break. One frame without such a fruit starts the count again.
class FruitMergeLooseStateWrapper {
  public:
    static constexpr float LOOSE_DELAY = 5;

    /// `looseAction` is called once, inside the update that ends the run.
    explicit FruitMergeLooseStateWrapper(std::function<void()> looseAction);

    /// Call it every frame. The fruits count only while the box is full, and not at all once the run is lost.
    void Update(float deltaTime, bool isFull, float line, const std::vector<FruitInBox>& fruits);
    void ResetLoose() { _isLoose = false; }

    /// The fruits above the line blink while the box is full.
    bool IsCounting() const { return _looseTimer.TimerStarted(); }
    /// Whether some fruit reaches across the line.
    bool IsWarning() const { return _isWarning; }

  private:
    frame::CustomTimer _looseTimer{LOOSE_DELAY};
    std::function<void()> _looseAction;
    bool _isLoose = false, _isWarning = false;
};

}  // namespace minigame
