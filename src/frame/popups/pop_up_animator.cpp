#include "frame/popups/pop_up_animator.h"

#include <utility>

#include "engine/visuals.h"

namespace frame {

using engine::EaseKind;
using engine::Sequence;
using engine::Tween;
using engine::Vec2;

PopUpAnimator& PopUpAnimator::Add(PopUpAnimation animation) {
    _anims.push_back(std::move(animation));
    return *this;
}

void PopUpAnimator::Clear() {
    StopAllAnimations();
    _anims.clear();
}

void PopUpAnimator::StartAllAnimations(std::function<void()> ended) {
    _playing.Kill();
    _ended = std::move(ended);
    if (_anims.empty()) return End();
    Sequence together;
    for (const auto& animation : _anims) together.Insert(0, animation());
    _playing = together.OnComplete([this] { End(); }).Play();
}

void PopUpAnimator::StopAllAnimations() {
    _playing.Kill();
    End();
}

void PopUpAnimator::DropAllAnimations() {
    _ended = nullptr;
    _playing.Kill();
}

void PopUpAnimator::End() {
    if (auto ended = std::exchange(_ended, nullptr)) ended();
}

namespace {

/// Makes an animation that is left out once its node is gone.
template <class Animate>
PopUpAnimation For(const NodeRef& node, Animate animate) {
    return [node, animate]() -> Tween { return node ? Tween(animate()) : Tween(Sequence()); };
}

}  // namespace

PopUpAnimation CanvasGroupAnimation(NodeRef group, float startValue, float endValue, float duration,
                                    engine::Ease ease) {
    return For(group, [=] {
        group->SetAlpha(startValue);
        return std::move(engine::FadeTo(group, endValue, duration).SetEase(ease));
    });
}

PopUpAnimation ImageFadeAnimation(NodeRef image, float startValue, float endValue, float duration) {
    return For(image, [=] {
        auto* visual = image->Get<engine::Visual>();
        visual->SetColor(visual->GetColor().WithAlpha(startValue));
        image->SetActive(true);
        return engine::ColorTo(image, visual->GetColor().WithAlpha(endValue), duration);
    });
}

PopUpAnimation ScaleAnimation(NodeRef target, float startValue, float endValue, float duration,
                              engine::Ease ease, float delay) {
    return For(target, [=] {
        target->SetScale(startValue);
        target->SetActive(true);
        return std::move(engine::ScaleTo(target, endValue, duration).SetEase(ease).SetDelay(delay));
    });
}

PopUpAnimation PivotAnimation(NodeRef panel, Vec2 endPivot, float duration, engine::Ease ease) {
    return For(panel, [=] { return std::move(engine::PivotTo(panel, endPivot, duration).SetEase(ease)); });
}

PopUpAnimation MoveAnchorAnimation(NodeRef panel, float startPivotY, float endPivotY, float duration) {
    return For(panel, [=] {
        float x = panel->GetPlacement().pivot.x;
        panel->SetPivot({x, startPivotY});
        return engine::PivotTo(panel, {x, endPivotY}, duration);
    });
}

PopUpAnimation ChangeSizeDeltaAnimation(NodeRef label, Vec2 startSize, Vec2 endSize, float duration) {
    return For(label, [=] {
        label->SetSize(startSize);
        return engine::SizeTo(label, endSize, duration);
    });
}

PopUpAnimation StaggeredScalePopUpAnimation(std::vector<NodeRef> targets, const StaggeredScale& data) {
    return [targets = std::move(targets), data]() -> Tween {
        Sequence all;
        float begin = 0;
        for (const auto& target : targets) {
            if (!target) continue;
            target->SetScale(data.startScale);
            target->SetActive(true);
            all.Insert(begin, std::move(engine::ScaleTo(target, data.overshootScale, data.scaleUpDuration)
                                            .SetEase(EaseKind::OutSine)));
            all.Insert(begin + data.scaleUpDuration,
                       std::move(engine::ScaleTo(target, data.endScale, data.returnDuration)
                                     .SetEase(EaseKind::InOutSine)));
            begin += data.delayBetweenTargets;
        }
        return all;
    };
}

}  // namespace frame
