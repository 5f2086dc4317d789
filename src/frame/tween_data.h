#pragma once

#include "engine/tween.h"

namespace frame {

/// An animation's settings, as a screen's description holds them. EndValue is a position, a scale, degrees,
/// an alpha or a fill: the function that gets the record decides.
template <class T>
struct TweenAnimationDataBase {
    T EndValue{};
    float Duration = 0;
    engine::EaseKind Ease = engine::EaseKind::OutQuad;
};

using DoMoveData = TweenAnimationDataBase<engine::Vec2>;
using DoScaleData = TweenAnimationDataBase<engine::Vec2>;
using DoRotateData = TweenAnimationDataBase<float>;
using DoColorData = TweenAnimationDataBase<engine::Color>;
using DoFadeData = TweenAnimationDataBase<float>;
using DoValueData = TweenAnimationDataBase<float>;
struct DoPunchScaleData : DoScaleData {
    int Vibrato = 10;
    float Elasticity = 1;
};

using NodeRef = engine::Ref<engine::Node>;

/// By local position.
engine::Tween DoMove(NodeRef node, const DoMoveData& data);
engine::Tween DoScale(NodeRef node, const DoScaleData& data);
engine::Tween DoPunchScale(NodeRef node, const DoPunchScaleData& data);
engine::Tween DoRotate(NodeRef node, const DoRotateData& data);
engine::Tween DoColor(NodeRef node, const DoColorData& data);
engine::Tween DoFade(NodeRef node, const DoFadeData& data);
/// The fill of a picture or bar.
engine::Tween DoValue(NodeRef node, const DoValueData& data);

/// A parabola that begins at the node's place in the world. The height counts along the direction of `up`.
engine::Tween VectorJump(NodeRef node, engine::Vec2 endValue, engine::Vec2 up, float jumpHeight,
                         float duration, engine::Ease ease);
engine::Vec2 CalcJumpVector(engine::Vec2 from, engine::Vec2 to, float time, engine::Vec2 up,
                            float jumpHeight);

/// Moves towards a point beside the target, in world units, while the target itself may move.
engine::Tween MoveInTargetLocalSpace(NodeRef node, NodeRef target, engine::Vec2 targetLocalEndPosition,
                                     float duration);

}  // namespace frame
