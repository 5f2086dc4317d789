#pragma once

#include <functional>

#include "engine/node.h"
#include "engine/tween.h"

namespace economy {

/// The gift box for rewards without a counter on the currency bar. It jumps when a reward flies in, and hides
/// when no more are coming.
class BoxView : public engine::Component {
  public:
    static BoxView& Build(engine::Node& parent);

    /// The place where rewards fall in.
    engine::Node& Opening() const { return *_opening; }
    /// `onComplete` is not called for a jump that is cut off by the next one.
    void StartInteractAnimation(std::function<void()> onComplete);
    /// False when the box is already shown.
    bool TryShow();
    void Show();
    void Hide();

  private:
    engine::Ref<engine::Node> _boxTransform, _opening;
    engine::Vec2 _punch{0.2f, -0.16f};
    float _duration = 0.32f;
    int _vibrato = 5;
    float _elastic = 0.7f;
    float _durationToDefault = 0.12f;
    engine::TweenHandle _tween;
    bool _isShown = false;
};

}  // namespace economy
