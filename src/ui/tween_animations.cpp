#include "ui/tween_animations.h"

#include "engine/random.h"

namespace ui {

using namespace engine;

TweenAnimation& TweenAnimation::SetEase(Ease ease) {
    EaseType = std::move(ease);
    return *this;
}

TweenAnimation& TweenAnimation::Join() {
    sequenceType = SequenceType::Join;
    return *this;
}

TweenAnimation& TweenAnimation::SetLoops(int count, LoopKind kind) {
    numberOfCycles = count;
    loopType = kind;
    return *this;
}

Tween TweenAnimation::GetTweenAnimation() const {
    auto interpolate = Interpolate ? Interpolate : [](float) {};
    Tween tween = Number(0, 1, Duration(), interpolate);
    tween.SetEase(EaseType).SetLoops(numberOfCycles, loopType);
    if (onStartEvent) tween.OnStart(onStartEvent);
    if (onProgressEvent) tween.OnUpdate(onProgressEvent);
    if (onFinishedEvent) tween.OnComplete(onFinishedEvent);
    return tween;
}

namespace {

template <class Write>
TweenAnimation Step(NodeRef target, float duration, Write write) {
    return {.Interpolate =
                [target = std::move(target), write = std::move(write)](float factor) {
                    if (target) write(*target, factor);
                },
            .Duration = [duration] { return duration; }};
}

/// Moves one pair of numbers of a node.
TweenAnimation Vector(NodeRef target, Vec2 from, Vec2 to, float duration, Axes axes,
                      Vec2 (*read)(const Node&), void (*write)(Node&, Vec2)) {
    return Step(std::move(target), duration, [=](Node& node, float factor) {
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
        node.SetInteractable(alpha > 0.5f);
        node.SetBlocksInput(alpha > 0.5f);
    });
}

TweenAnimation TweenGraphicColor(NodeRef target, Color from, Color to, float duration) {
    return Step(std::move(target), duration, [=](Node& node, float factor) {
        if (auto* visual = node.Get<Visual>()) visual->SetColor(Lerp(from, to, factor));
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

TweenAnimation TweenTransformEulerAngles(NodeRef target, float from, float to, float duration) {
    return Step(std::move(target), duration,
                [=](Node& node, float factor) { node.SetRotation(Lerp(from, to, factor)); });
}

TweenAnimation TweenGraphicSplash(NodeRef target, NodeRef rectTransform, float offset, float duration) {
    return Step(std::move(target), duration, [=](Node& node, float factor) {
        if (!rectTransform) return;
        Box rect = rectTransform->Rect();
        Vec2 from(rect.min.x - offset, rect.max.y + offset), to(rect.max.x + offset, rect.min.y - offset);
        node.SetAnchoredPosition(Lerp(from, to, factor));
    });
}

TweenAnimation Switch(bool from, bool to, float duration, std::function<void(bool)> set) {
    return {.Interpolate = [=](float factor) { set(factor < 0.01f ? from : to); },
            .Duration = [duration] { return duration; }};
}

TweenAnimation TweenObjectActive(NodeRef target, bool from, bool to, float duration) {
    return Switch(from, to, duration, [target](bool isActive) {
        if (target) target->SetActive(isActive);
    });
}

TweenAnimation TweenParticleSystemPlaying(Ref<Particles> target, float perSecond, bool from, bool to,
                                          float duration) {
    return Switch(from, to, duration, [=](bool isPlaying) {
        if (target) isPlaying ? target->Emit(perSecond) : target->Stop();
    });
}

TweenAnimation DelayTime(float duration) {
    return {.Duration = [duration] { return duration; }};
}

TweenAnimation DelayTimeRandom(float from, float to) {
    return {.Duration = [=] { return Random::Shared().Range(from, to); }};
}

}  // namespace ui
