#pragma once

#include <functional>

#include "engine/particles.h"
#include "engine/tween.h"
#include "engine/visuals.h"
#include "frame/tween_data.h"

namespace ui {

using frame::NodeRef;

enum class SequenceType { Append, Join };

/// One step of a TweenPlayer: hands the eased factor of its own time, which may leave 0 to 1, to a closure
/// that writes one property of one target. One line describes a step:
///
///     TweenTransformScale(box, {0, 0}, {1, 1}, 0.3f).SetEase(EaseKind::OutBack).Join()
struct TweenAnimation {
    std::function<void(float factor)> Interpolate;
    std::function<float()> Duration;
    bool enabled = true;
    SequenceType sequenceType = SequenceType::Append;
    engine::Ease EaseType = engine::EaseKind::Linear;
    int numberOfCycles = 1;
    engine::LoopKind loopType = engine::LoopKind::Restart;
    std::function<void()> onStartEvent, onFinishedEvent, onProgressEvent;

    TweenAnimation& SetEase(engine::Ease ease);
    /// Starts together with the previous step.
    TweenAnimation& Join();
    TweenAnimation& SetLoops(int count, engine::LoopKind kind = engine::LoopKind::Restart);

    engine::Tween GetTweenAnimation() const;
};

/// The axes that a step writes; the other axis keeps its value.
enum class Axes { X = 1, Y = 2, Both = 3 };

/// A group with less than half its alpha catches no fingers.
TweenAnimation TweenCanvasGroupAlpha(NodeRef target, float from, float to, float duration);
TweenAnimation TweenGraphicColor(NodeRef target, engine::Color from, engine::Color to, float duration);
/// Goes through all colours of the list, at equal distances.
TweenAnimation TweenGraphicColor(NodeRef target, std::vector<engine::Color> gradient, float duration);
TweenAnimation TweenRectTransformSizeDelta(NodeRef target, engine::Vec2 from, engine::Vec2 to, float duration,
                                           Axes axes = Axes::Both);
TweenAnimation TweenRectTransformAnchoredPosition(NodeRef target, engine::Vec2 from, engine::Vec2 to,
                                                  float duration, Axes axes = Axes::Both);
/// Moves the target onto a point, whose place is read at the first movement.
TweenAnimation TweenRectTransformAnchoredPositionToPoint(NodeRef target, engine::Vec2 from, NodeRef toPoint,
                                                         float duration);
/// These move one corner of the rectangle, given by its distance from the anchors there.
TweenAnimation TweenRectTransformOffsetMin(NodeRef target, engine::Vec2 from, engine::Vec2 to, float duration,
                                           Axes axes = Axes::Both);
TweenAnimation TweenRectTransformOffsetMax(NodeRef target, engine::Vec2 from, engine::Vec2 to, float duration,
                                           Axes axes = Axes::Both);
TweenAnimation TweenRectTransformAnchorMin(NodeRef target, engine::Vec2 from, engine::Vec2 to, float duration,
                                           Axes axes = Axes::Both);
TweenAnimation TweenRectTransformAnchorMax(NodeRef target, engine::Vec2 from, engine::Vec2 to, float duration,
                                           Axes axes = Axes::Both);
/// These change local position, scale and rotation in degrees.
TweenAnimation TweenTransformPosition(NodeRef target, engine::Vec2 from, engine::Vec2 to, float duration,
                                      Axes axes = Axes::Both);
TweenAnimation TweenTransformScale(NodeRef target, engine::Vec2 from, engine::Vec2 to, float duration,
                                   Axes axes = Axes::Both);
TweenAnimation TweenTransformEulerAngles(NodeRef target, float from, float to, float duration);
/// The same, the shortest way round.
TweenAnimation TweenTransformRotation(NodeRef target, float from, float to, float duration);
/// Goes from one node to another, also while they move.
struct TransformParts {
    bool position = true, rotation = true, localScale = true;
};
TweenAnimation TweenTransform(NodeRef target, NodeRef from, NodeRef to, float duration,
                              TransformParts parts = {});
/// Travels through the places at an even speed and turns into its way, unless its rotation is locked.
TweenAnimation TweenToPathTransform(NodeRef target, std::vector<engine::Vec2> worldPoints, float duration,
                                    bool isRotationLocked = false);
/// A shine that sweeps over a rectangle, from outside its top left corner to outside its bottom right one.
TweenAnimation TweenGraphicSplash(NodeRef target, NodeRef rectTransform, float offset, float duration);

/// Steps that switch: `from` at the beginning, `to` from then on.
TweenAnimation Switch(bool from, bool to, float duration, std::function<void(bool)> set);
TweenAnimation TweenObjectActive(NodeRef target, bool from, bool to, float duration = 0);
/// Switches a component on or off.
TweenAnimation TweenBehaviourEnabled(engine::Ref<engine::Component> target, bool from, bool to,
                                     float duration = 0);
/// Emits `perSecond` particles a second while it plays.
TweenAnimation TweenParticleSystemPlaying(engine::Ref<engine::Particles> target, float perSecond, bool from,
                                          bool to, float duration = 0);

TweenAnimation DelayTime(float duration);
/// Waits for a random time, another one at every play.
TweenAnimation DelayTimeRandom(float from, float to);

}  // namespace ui
