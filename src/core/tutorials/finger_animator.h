#pragma once

#include <vector>

#include "engine/node.h"
#include "engine/tween.h"

namespace ui {
class BannerSetter;
}

namespace core {

/// The middle of an interface element, or the place of any other node.
engine::Vec2 CenterOf(const engine::Node& target);

/// How large a lesson's signs are on this screen: as the interface, and 1 on a phone of the design's shape.
float SignScale();

/// The hand that shows a new player what to do: it taps on something, or drags one thing onto another, over
/// and over. It follows its targets, hides while one of them is switched off or covered, and ends with them.
/// The tip of its finger is at the node's place.
class TutorFingerAnimator : public engine::Component {
  public:
    static TutorFingerAnimator& Create(engine::Node& parent);

    // Each of these replaces the present gesture.
    /// The hand comes from below, or from above to leave free what lies below the target.
    void ShowClickHint(engine::Ref<engine::Node> target, engine::Vec2 offset = engine::Vec2(0),
                       bool isFromAbove = false);
    /// The pressed finger goes back and forth: either target can be dragged onto the other.
    void ShowMergeHint(engine::Ref<engine::Node> first, engine::Ref<engine::Node> second);
    /// The finger drags from one target to the other, and returns without pressing.
    void ShowMoveHint(engine::Ref<engine::Node> from, engine::Ref<engine::Node> to);
    void StopShowHint() { GetNode().SetActive(false); }
    /// False while there is nothing to point at.
    bool IsShown() const { return GetNode().IsActiveSelf() && IsTargetThere(); }
    /// One hand at a time is enough: a lesson that can wait checks this.
    static bool IsAnyShown();

  protected:
    void OnEnabled() override { _active.push_back(this); }
    void OnLateFrame() override;
    void OnDisabled() override;

  private:
    enum class Gesture { Click, Merge, Move };
    void Show(Gesture gesture, engine::Ref<engine::Node> from, engine::Ref<engine::Node> to,
              engine::Vec2 offset, bool isFromAbove = false);
    engine::Routine Perform(Gesture gesture);
    engine::Tween Press(bool isPressed);
    engine::Tween Travel(float from, float to);
    bool IsTargetThere() const;
    /// Whether a window lies over the target.
    bool IsCovered() const;
    void Place();

    static inline std::vector<const TutorFingerAnimator*> _active;
    engine::Ref<engine::Node> _hand, _from, _to;
    engine::Ref<ui::BannerSetter> _banner;
    engine::Vec2 _offset{0};
    bool _isFromAbove = false;
    float _way = 0;  ///< 0 where the gesture begins, 1 where it ends.
};

}  // namespace core
