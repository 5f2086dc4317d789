/*
 * Describes animations as values that can be set up first and played later. Each factory returns a
 * TweenAnimation with a duration and, except for the delays, a function that applies a factor,
 * which runs from 0 to 1 before easing. GetTweenAnimation turns that into a real tween with its
 * ease, loops and events. Most factories go through Step, which skips a target that is gone, and
 * those for pairs of numbers through Vector, which also leaves out unwanted axes. On and off
 * changes share Switch.
 */
#include "ui/tween_animations.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <optional>

#include "engine/gradient.h"
#include "engine/random.h"
#include "engine/time.h"

namespace ui {

using namespace engine;

// This and the next two setters return the object itself for chaining. After a chain on a
// factory's result, store a copy and not a reference, since the temporary ends with the statement.
TweenAnimation& TweenAnimation::SetEase(Ease ease) {
    EaseType = std::move(ease);
    return *this;
}

TweenAnimation& TweenAnimation::Join() {
    // Only a mark: GetTweenAnimation doesn't read it, so a tween made from this animation alone is
    // the same with or without it.
    sequenceType = SequenceType::Join;
    return *this;
}

TweenAnimation& TweenAnimation::SetLoops(int count, LoopKind kind) {
    numberOfCycles = count;
    loopType = kind;
    return *this;
}

Tween TweenAnimation::GetTweenAnimation() const {
    // The delays have no Interpolate, so they get a function that does nothing and only let time
    // pass.
    auto interpolate = Interpolate ? Interpolate : [](float) {};
    // The duration is asked for here, once for each tween made. A random delay therefore gets a
    // new length with each call, but keeps it through the loops of one tween.
    Tween tween = Number(0, 1, Duration(), interpolate);
    tween.SetEase(EaseType).SetLoops(numberOfCycles, loopType);
    if (onStartEvent) tween.OnStart(onStartEvent);
    if (onProgressEvent) tween.OnUpdate(onProgressEvent);
    if (onFinishedEvent) tween.OnComplete(onFinishedEvent);
    return tween;
}

namespace {

// Wraps `write` so that it runs only while the target exists. When the node is gone the tween
// still lasts its full time, so whatever follows it isn't brought forward. The function is mutable
// to let `write` keep values between updates.
template <class Write>
TweenAnimation Step(NodeRef target, float duration, Write write) {
    return {.Interpolate =
                [target = std::move(target), write = std::move(write)](float factor) mutable {
                    if (target) write(*target, factor);
                },
            .Duration = [duration] { return duration; }};
}

/// Moves one pair of numbers of a node.
TweenAnimation Vector(NodeRef target, Vec2 from, Vec2 to, float duration, Axes axes,
                      Vec2 (*read)(const Node&), void (*write)(Node&, Vec2)) {
    return Step(std::move(target), duration, [=](Node& node, float factor) {
        // An axis that isn't animated gets the node's present value, read anew on each update, so
        // one animation of X and another of Y can run on the same node. From (0, 0) to (100, 50)
        // on X only, at factor 0.5 with the node at (7, 9), the result is (50, 9).
        Vec2 value = Lerp(from, to, factor), current = read(node);
        if (!(int(axes) & int(Axes::X))) value.x = current.x;
        if (!(int(axes) & int(Axes::Y))) value.y = current.y;
        write(node, value);
    });
}

}  // namespace

TweenAnimation TweenCanvasGroupAlpha(NodeRef target, float from, float to, float duration) {
    return Step(std::move(target), duration, [=](Node& node, float factor) {
        float alpha = Lerp(from, to, factor);
        node.SetAlpha(alpha);
        // Input follows the alpha: a group that fades in takes taps only once it is more than half
        // visible, and one that fades out stops taking them at 0.5.
        node.SetInteractable(alpha > 0.5f);
        node.SetBlocksInput(alpha > 0.5f);
    });
}

TweenAnimation TweenGraphicColor(NodeRef target, Color from, Color to, float duration) {
    return Step(std::move(target), duration, [=](Node& node, float factor) {
        if (auto* visual = node.Get<Visual>()) visual->SetColor(Lerp(from, to, factor));
    });
}

TweenAnimation TweenGraphicColor(NodeRef target, std::vector<Color> gradient, float duration) {
    return Step(std::move(target), duration, [gradient = std::move(gradient)](Node& node, float factor) {
        if (auto* visual = node.Get<Visual>()) visual->SetColor(Gradient(gradient, factor));
    });
}

TweenAnimation TweenRectTransformSizeDelta(NodeRef target, Vec2 from, Vec2 to, float duration, Axes axes) {
    return Vector(
        std::move(target), from, to, duration, axes, [](const Node& node) { return node.Size(); },
        [](Node& node, Vec2 size) { node.SetSize(size); });
}

TweenAnimation TweenRectTransformAnchoredPosition(NodeRef target, Vec2 from, Vec2 to, float duration,
                                                  Axes axes) {
    return Vector(
        std::move(target), from, to, duration, axes, [](const Node& node) { return node.AnchoredPosition(); },
        [](Node& node, Vec2 position) { node.SetAnchoredPosition(position); });
}

TweenAnimation TweenRectTransformAnchoredPositionToPoint(NodeRef target, Vec2 from, NodeRef toPoint,
                                                         float duration) {
    return Step(std::move(target), duration,
                [from, toPoint, to = std::optional<Vec2>()](Node& node, float factor) mutable {
                    if (!toPoint || !node.Parent()) return;
                    // Worked out on the first update that finds both nodes, then kept, so the goal
                    // doesn't follow a point that moves later. The distance to the point, in the
                    // parent's space, is added to the anchored position: with the node at (110,
                    // 50), anchored at (10, 0), and the point at (210, 50), the goal is (110, 0).
                    if (!to)
                        to = node.AnchoredPosition() + node.Parent()->ToLocal(toPoint->WorldPosition()) -
                             node.Position();
                    node.SetAnchoredPosition(Lerp(from, *to, factor));
                });
}

namespace {

// The lower left corner, counted from the anchors. Anchored at (100, 50) with size (40, 20) and a
// central pivot, a node has its corners at (80, 40) and (120, 60).
Vec2 OffsetMin(const Node& node) {
    return node.AnchoredPosition() - node.Size() * node.Pivot();
}
Vec2 OffsetMax(const Node& node) {
    return OffsetMin(node) + node.Size();
}
// Sets size and position together, because moving one corner changes both. If the lower corner of
// that node goes to (60, 40), its size becomes (60, 20) and its anchored position (90, 50), while
// the upper corner stays.
void SetOffsets(Node& node, Vec2 min, Vec2 max) {
    node.SetSize(max - min);
    node.SetAnchoredPosition(min + (max - min) * node.Pivot());
}

}  // namespace

TweenAnimation TweenRectTransformOffsetMin(NodeRef target, Vec2 from, Vec2 to, float duration, Axes axes) {
    return Vector(std::move(target), from, to, duration, axes, OffsetMin,
                  [](Node& node, Vec2 min) { SetOffsets(node, min, OffsetMax(node)); });
}

TweenAnimation TweenRectTransformOffsetMax(NodeRef target, Vec2 from, Vec2 to, float duration, Axes axes) {
    return Vector(std::move(target), from, to, duration, axes, OffsetMax,
                  [](Node& node, Vec2 max) { SetOffsets(node, OffsetMin(node), max); });
}

// SetAnchors takes both anchors, so this tween and the next pass the other one back as it stands.
TweenAnimation TweenRectTransformAnchorMin(NodeRef target, Vec2 from, Vec2 to, float duration, Axes axes) {
    return Vector(
        std::move(target), from, to, duration, axes,
        [](const Node& node) { return node.GetPlacement().anchorMin; },
        [](Node& node, Vec2 min) { node.SetAnchors(min, node.GetPlacement().anchorMax); });
}

TweenAnimation TweenRectTransformAnchorMax(NodeRef target, Vec2 from, Vec2 to, float duration, Axes axes) {
    return Vector(
        std::move(target), from, to, duration, axes,
        [](const Node& node) { return node.GetPlacement().anchorMax; },
        [](Node& node, Vec2 max) { node.SetAnchors(node.GetPlacement().anchorMin, max); });
}

TweenAnimation TweenTransformPosition(NodeRef target, Vec2 from, Vec2 to, float duration, Axes axes) {
    return Vector(
        std::move(target), from, to, duration, axes, [](const Node& node) { return node.Position(); },
        [](Node& node, Vec2 position) { node.SetPosition(position); });
}

TweenAnimation TweenTransformScale(NodeRef target, Vec2 from, Vec2 to, float duration, Axes axes) {
    return Vector(
        std::move(target), from, to, duration, axes, [](const Node& node) { return node.Scale(); },
        [](Node& node, Vec2 scale) { node.SetScale(scale); });
}

// Runs through the angles as given, so 0 to 720 makes two full turns. TweenTransformRotation takes
// the short way instead.
TweenAnimation TweenTransformEulerAngles(NodeRef target, float from, float to, float duration) {
    return Step(std::move(target), duration,
                [=](Node& node, float factor) { node.SetRotation(Lerp(from, to, factor)); });
}

TweenAnimation TweenTransformRotation(NodeRef target, float from, float to, float duration) {
    // The remainder lies between -180 and 180. From 350 to 10 it is 20, so the node turns on from
    // 350 to 370 and not back through 180.
    return TweenTransformEulerAngles(std::move(target), from, from + std::remainder(to - from, 360.0f),
                                     duration);
}

TweenAnimation TweenTransform(NodeRef target, NodeRef from, NodeRef to, float duration,
                              TransformParts parts) {
    return Step(std::move(target), duration, [=](Node& node, float factor) {
        // Both ends are read on each update, so the target follows them if they move. Once either
        // is gone it stays where it is.
        if (!from || !to) return;
        if (parts.localScale) node.SetScale(Lerp(from->Scale(), to->Scale(), factor));
        // `outer` is the turn that comes from the node's ancestors and has to be taken off, as
        // SetRotation counts from the parent. Halfway from 350 to 10 under a parent turned by 90,
        // the node gets 350 + 10 - 90 = 270.
        const float turn = std::remainder(to->WorldRotation() - from->WorldRotation(), 360.0f),
                    outer = node.WorldRotation() - node.Rotation();
        if (parts.rotation) node.SetRotation(from->WorldRotation() + turn * factor - outer);
        if (parts.position) node.SetWorldPosition(Lerp(from->WorldPosition(), to->WorldPosition(), factor));
    });
}

TweenAnimation TweenToPathTransform(NodeRef target, std::vector<Vec2> worldPoints, float duration,
                                    bool isRotationLocked) {
    constexpr float RotationSmoothness = 5, Degrees = 57.29578f;
    // Holds the length of the way up to each point, beginning with 0 for the first. It has to be
    // filled before the points are moved into the function below.
    std::vector<float> distances{0};
    for (size_t i = 1; i < worldPoints.size(); ++i)
        distances.push_back(distances.back() + glm::distance(worldPoints[i - 1], worldPoints[i]));
    auto travel = [points = std::move(worldPoints), distances, isRotationLocked](Node& node, float factor) {
        if (points.size() < 2) return;
        // Clamped, so an ease that overshoots can't carry the node off the path. Measuring by
        // length and not by point keeps the speed even across long and short parts.
        const float gone = std::clamp(factor, 0.0f, 1.0f) * distances.back();
        // The first point that is not yet passed; a part of the way without length is passed at once.
        const auto next =
            std::min(std::upper_bound(distances.begin() + 1, distances.end(), gone), distances.end() - 1);
        const auto index = size_t(next - distances.begin());
        const float length = *next - distances[index - 1];
        const Vec2 way = points[index] - points[index - 1];
        node.SetWorldPosition(points[index - 1] +
                              way * (length > 0 ? (gone - distances[index - 1]) / length : 1.0f));
        if (isRotationLocked || length <= 0) return;
        const float turn = std::remainder(std::atan2(way.y, way.x) * Degrees - node.WorldRotation(), 360.0f);
        // Turns by a share of what is missing, so corners are rounded off: at 0.02 seconds a frame
        // it is a tenth, or 9 of 90 degrees. The limit of 1 keeps a frame longer than 0.2 seconds
        // from turning too far.
        node.SetRotation(node.Rotation() + turn * std::min(1.0f, Time::Delta() * RotationSmoothness));
    };
    return Step(std::move(target), duration, std::move(travel));
}

TweenAnimation TweenGraphicSplash(NodeRef target, NodeRef rectTransform, float offset, float duration) {
    return Step(std::move(target), duration, [=](Node& node, float factor) {
        if (!rectTransform) return;
        Box rect = rectTransform->Rect();
        // Runs from beyond the upper left corner to beyond the lower right one. For a rect from
        // (-100, -50) to (100, 50) and an offset of 30 that is (-130, 80) to (130, -80).
        Vec2 from(rect.min.x - offset, rect.max.y + offset), to(rect.max.x + offset, rect.min.y - offset);
        node.SetAnchoredPosition(Lerp(from, to, factor));
    });
}

TweenAnimation Switch(bool from, bool to, float duration, std::function<void(bool)> set) {
    // Changes over almost at the start, not at the end: with a linear ease and 2 seconds, `from`
    // holds for the first 0.02. `set` is called on each update and not just at the change, so it
    // must bear being repeated.
    return {.Interpolate = [=](float factor) { set(factor < 0.01f ? from : to); },
            .Duration = [duration] { return duration; }};
}

TweenAnimation TweenObjectActive(NodeRef target, bool from, bool to, float duration) {
    return Switch(from, to, duration, [target](bool isActive) {
        if (target) target->SetActive(isActive);
    });
}

TweenAnimation TweenBehaviourEnabled(Ref<Component> target, bool from, bool to, float duration) {
    return Switch(from, to, duration, [target](bool isEnabled) {
        if (target) target->SetEnabled(isEnabled);
    });
}

TweenAnimation TweenParticleSystemPlaying(Ref<Particles> target, float perSecond, bool from, bool to,
                                          float duration) {
    return Switch(from, to, duration, [=](bool isPlaying) {
        // Called through Switch, so Emit or Stop runs again on each update.
        if (target) isPlaying ? target->Emit(perSecond) : target->Stop();
    });
}

TweenAnimation DelayTime(float duration) {
    return {.Duration = [duration] { return duration; }};
}

TweenAnimation DelayTimeRandom(float from, float to) {
    // Drawn when the duration is asked for and not here, so one stored animation can give delays
    // of different lengths.
    return {.Duration = [=] { return Random::Shared().Range(from, to); }};
}

}  // namespace ui
