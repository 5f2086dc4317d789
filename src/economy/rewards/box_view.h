#pragma once

#include <functional>

#include "engine/node.h"
#include "engine/tween.h"

namespace economy {

/// The present into which rewards fly that have no counter on the currency bar. It jumps at each one and goes
/// when nothing more is coming.
class BoxView : public engine::Component {
  public:
    /// The chest presentation keeps the box where it is.
    static BoxView& Build(engine::Node& parent, engine::Node& chestVisualRoot);

    /// Where rewards fall in.
    engine::Node& Opening() const { return *_opening; }
    /// A jump that is cut off by the next one does not complete.
    void StartInteractAnimation(std::function<void()> onComplete);
    /// False when it is shown already.
    bool TryShow();
    void Show();
    void Hide();
    /// False, and it stays, while something is under way to it or a chest is or comes next.
    bool TryHide(bool isAnythingFlying, bool hasNextChest);

  private:
    engine::Ref<engine::Node> _boxTransform, _opening, _chestVisualRoot;
    engine::Vec2 _punch{0.2f, -0.16f};
    float _duration = 0.32f;
    int _vibrato = 5;
    float _elastic = 0.7f;
    float _durationToDefault = 0.12f;
    engine::TweenHandle _tween;
    bool _isShown = false;
};

}  // namespace economy
