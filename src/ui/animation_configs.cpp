#include "ui/animation_configs.h"

namespace ui {

using engine::EaseKind;
using engine::RotateTo;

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
