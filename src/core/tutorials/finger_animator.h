#pragma once

#include "engine/node.h"
#include "engine/tween.h"

namespace core {

/// The middle of an interface element, the place of anything else.
engine::Vec2 CenterOf(const engine::Node& target);

/// The hand that shows a new player what to do: it taps on something, or drags one thing onto another, over
/// and over. It follows what it points at, and goes as soon as that is gone. The tip of its finger is where
/// the node is.
class TutorFingerAnimator : public engine::Component {
  public:
    static TutorFingerAnimator& Create(engine::Node& parent);

    // Each replaces the gesture that was shown before.
    void ShowClickHint(engine::Ref<engine::Node> target, engine::Vec2 offset = engine::Vec2(0));
    /// Back and forth, pressed on every way: either can be dragged onto the other.
    void ShowMergeHint(engine::Ref<engine::Node> first, engine::Ref<engine::Node> second);
    /// Pressed from the one to the other, and back with an empty hand.
    void ShowMoveHint(engine::Ref<engine::Node> from, engine::Ref<engine::Node> to);
    void StopShowHint() { GetNode().SetActive(false); }
    bool IsShown() const { return GetNode().IsActiveSelf(); }
    /// One at a time is enough: what can wait does.
    static bool IsAnyShown() { return _shownCount > 0; }

  protected:
    void OnEnabled() override { ++_shownCount; }
    void OnLateFrame() override;
    void OnDisabled() override;

  private:
    enum class Gesture { Click, Merge, Move };
    void Show(Gesture gesture, engine::Ref<engine::Node> from, engine::Ref<engine::Node> to,
              engine::Vec2 offset);
    engine::Routine Perform(Gesture gesture);
    engine::Tween Press(bool isPressed);
    engine::Tween Travel(float from, float to);
    bool IsTargetGone() const;
    /// A window lies over what it points at.
    bool IsCovered() const;
    void Place();

    static inline int _shownCount = 0;
    engine::Ref<engine::Node> _hand, _from, _to;
    engine::Vec2 _offset{0};
    float _way = 0;  ///< 0 where the gesture begins, 1 where it ends.
};

}  // namespace core
