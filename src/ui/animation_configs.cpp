#include "ui/animation_configs.h"

#include "engine/log.h"

namespace ui {

using engine::EaseKind;
using engine::RotateTo;

std::optional<engine::Sequence> FadeListAnimationConfig::FadeListTween(
    const std::vector<engine::Ref<engine::Node>>& canvasGroups) const {
    engine::Sequence turns;
    bool isEmpty = true;
    for (const auto& group : canvasGroups) {
        if (!group) continue;
        isEmpty = false;
        group->SetAlpha(0);
        turns.Append(std::move(FadeTo(group, 1, fadeInDuration).SetEase(easeType)))
            .AppendInterval(holdDuration)
            .Append(std::move(FadeTo(group, 0, fadeOutDuration).SetEase(easeType)))
            .AppendInterval(delayBetweenItems);
    }
    if (isEmpty) {
        engine::log::Warning("CanvasGroup array is empty or null!");
        return std::nullopt;
    }
    turns.SetLoops(-1);
    return turns;
}

engine::Sequence TimerLoopAnimationConfig::GetTickingLoopSequence(engine::Node& clock) const {
    engine::KillTweens(&clock);
    engine::Sequence series;
    for (int i = 0; i < JerkCount; ++i) {
        float angle = i % 2 == 0 ? RotationAngle : -RotationAngle;
        series.Append(std::move(RotateTo(clock, angle, DurationPerJerk).SetEase(EaseKind::OutQuad)))
            .AppendInterval(PauseBetweenJerks);
    }
    series.Append(std::move(RotateTo(clock, 0, ReturnToCenterDuration).SetEase(EaseKind::InQuad)))
        .AppendInterval(PauseBetweenSeries)
        .SetLoops(-1)
        .SetTarget(&clock)
        .Link(clock);
    return series;
}

}  // namespace ui
