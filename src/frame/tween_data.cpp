#include "frame/tween_data.h"

#include <glm/geometric.hpp>

#include "engine/node.h"

namespace frame {

using engine::Tween;
using engine::Vec2;

namespace {
Tween Eased(Tween tween, engine::EaseKind ease) {
    tween.SetEase(ease);
    return tween;
}
}  // namespace

Tween DoMove(NodeRef node, const DoMoveData& data) {
    return Eased(engine::MoveTo(std::move(node), data.EndValue, data.Duration), data.Ease);
}
Tween DoScale(NodeRef node, const DoScaleData& data) {
    return Eased(engine::ScaleTo(std::move(node), data.EndValue, data.Duration), data.Ease);
}
Tween DoPunchScale(NodeRef node, const DoPunchScaleData& data) {
    return Eased(
        engine::PunchScale(std::move(node), data.EndValue, data.Duration, data.Vibrato, data.Elasticity),
        data.Ease);
}
Tween DoRotate(NodeRef node, const DoRotateData& data) {
    return Eased(engine::RotateTo(std::move(node), data.EndValue, data.Duration), data.Ease);
}
Tween DoColor(NodeRef node, const DoColorData& data) {
    return Eased(engine::ColorTo(std::move(node), data.EndValue, data.Duration), data.Ease);
}
Tween DoFade(NodeRef node, const DoFadeData& data) {
    return Eased(engine::FadeTo(std::move(node), data.EndValue, data.Duration), data.Ease);
}
Tween DoValue(NodeRef node, const DoValueData& data) {
    return Eased(engine::FillTo(std::move(node), data.EndValue, data.Duration), data.Ease);
}

Tween VectorJump(NodeRef node, Vec2 endValue, Vec2 up, float jumpHeight, float duration, engine::Ease ease) {
    Tween jump = engine::MakeTween(duration, [=]() -> std::function<void(float)> {
        Vec2 from = node ? node->WorldPosition() : Vec2(0);
        return [=](float time) {
            if (node) node->SetWorldPosition(CalcJumpVector(from, endValue, time, up, jumpHeight));
        };
    });
    jump.SetEase(ease).Link(node).SetTarget(node.Get());
    return jump;
}

Vec2 CalcJumpVector(Vec2 from, Vec2 to, float time, Vec2 up, float jumpHeight) {
    float length = glm::length(up);
    Vec2 direction = length > 0.00001f ? up / length : Vec2(0);
    return from + (to - from) * time + direction * (4 * time * (1 - time) * jumpHeight);
}

Tween MoveInTargetLocalSpace(NodeRef node, NodeRef target, Vec2 targetLocalEndPosition, float duration) {
    Tween move = engine::MakeTween(duration, [=]() -> std::function<void(float)> {
        Vec2 from = node && target ? node->WorldPosition() - target->WorldPosition() : Vec2(0);
        return [=](float time) {
            if (node && target)
                node->SetWorldPosition(target->WorldPosition() +
                                       engine::Lerp(from, targetLocalEndPosition, time));
        };
    });
    move.Link(node).SetTarget(node.Get());
    return move;
}

}  // namespace frame
