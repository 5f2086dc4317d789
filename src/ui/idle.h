#pragma once

#include <functional>
#include <vector>

#include "engine/node.h"
#include "engine/tween.h"

namespace ui {

/// A movement that keeps a picture alive, mostly small and without end.
using Idle = std::function<engine::Tween(engine::Node& node)>;

/// Floats up and down.
Idle Bob(float height = 18, float seconds = 1.3f);
/// Grows a little and shrinks back.
Idle Breathe(float scale = 1.06f, float seconds = 0.9f);
/// Rocks from side to side around its upright position.
Idle Swing(float degrees = 6, float seconds = 1.1f);
/// Turns round and round, as rays behind a prize do.
Idle Spin(float secondsPerTurn = 16);
/// Travels once along the places where these nodes stand.
Idle AnimationDelivery(std::vector<engine::Ref<engine::Node>> points, float seconds = 5,
                       engine::PathKind pathType = engine::PathKind::CatmullRom);
/// Slides once by changing its pivot, like a drawer that comes out from behind an edge.
Idle DoPivotAnimation(engine::Vec2 endValue, float seconds, engine::Ease ease = engine::EaseKind::OutQuad);

/// Plays an idle movement while its node is active and leaves the node as it found it.
class IdleMotion : public engine::Component {
  public:
    explicit IdleMotion(Idle idle) : _idle(std::move(idle)) {}

  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    Idle _idle;
    engine::TweenHandle _playing;
};

}  // namespace ui
