/*
 * Wraps settings in closures that build their tween when called with a node, so start values are
 * read at that moment. IdleMotion calls its closure on enabling and plays the tween in unscaled
 * time. On disabling it rewinds the tween, which the one-time movements allow by turning automatic
 * killing off.
 */
#include "ui/idle.h"

#include <cmath>
#include <numbers>

namespace ui {

using namespace engine;

Idle Bob(float height, float seconds) {
    return [=](Node& node) {
        return std::move(AnchoredMoveTo(node, node.AnchoredPosition() + Vec2(0, height), seconds)
                             .SetEase(EaseKind::InOutSine)
                             .SetLoops(-1, LoopKind::Yoyo));
    };
}

Idle Breathe(float scale, float seconds) {
    return [=](Node& node) {
        return std::move(ScaleTo(node, node.Scale() * scale, seconds)
                             .SetEase(EaseKind::InOutSine)
                             .SetLoops(-1, LoopKind::Yoyo));
    };
}

Idle Swing(float degrees, float seconds) {
    return [=](Node& node) {
        float upright = node.Rotation();
        Ref<Node> swinging = node;
        // The sine is 0 at both ends of the full circle, so the restart doesn't show. With 6
        // degrees and 1.1 seconds, a round takes 2.2 seconds: +6 at 0.55, upright at 1.1, -6 at
        // 1.65.
        return std::move(
            Number(0, 2 * std::numbers::pi_v<float>, seconds * 2,
                   [=](float angle) { swinging->SetRotation(upright + degrees * std::sin(angle)); })
                .SetEase(EaseKind::Linear)
                .Link(node)
                .SetLoops(-1));
    };
}

Idle Spin(float secondsPerTurn) {
    return [=](Node& node) {
        return std::move(RotateTo(node, node.Rotation() - 360, secondsPerTurn, false)
                             .SetEase(EaseKind::Linear)
                             .SetLoops(-1));
    };
}

Idle AnimationDelivery(std::vector<Ref<Node>> points, float seconds, PathKind pathType) {
    return [=](Node& node) {
        std::vector<Vec2> places;
        for (const auto& point : points)
            if (point) places.push_back(point->WorldPosition());
        return std::move(MovePath(node, std::move(places), seconds, pathType)
                             .SetEase(EaseKind::Linear)
                             .SetAutoKill(false));
    };
}

Idle DoPivotAnimation(Vec2 endValue, float seconds, Ease ease) {
    return [=](Node& node) {
        return std::move(PivotTo(node, endValue, seconds).SetEase(ease).SetAutoKill(false));
    };
}

void IdleMotion::OnEnabled() {
    _playing = _idle(GetNode()).SetUnscaled().Play();
}

void IdleMotion::OnDisabled() {
    // Rewinding must come before killing: it restores the values that the next OnEnabled takes as
    // its base. Otherwise Breathe could start from an enlarged scale and grow further each time.
    _playing.Rewind();
    _playing.Kill();
}

}  // namespace ui
