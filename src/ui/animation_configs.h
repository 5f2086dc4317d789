#pragma once

#include <optional>
#include <vector>

#include "engine/node.h"
#include "engine/tween.h"

namespace ui {

/// Timings of the event time-extension offer: degrees, seconds, factors.
struct ExtensionOfferAnimationConfig {
    float RewardRotation = -720, RewardRotationDuration = 0.55f;
    float RewardScaleUp = 1.4f, RewardScaleUpDuration = 0.12f, RewardScaleDownDuration = 0.4f;
    float RewardScalePause = 0.15f;
    float BreathingAngle = 4, BreathingDuration = 1.2f;
    float ButtonHideDuration = 0.35f, ButtonShowDuration = 0.45f;
    float BackgroundFadeDuration = 0.6f, BackgroundTargetAlpha = 1;
};

/// Shows a few things in turn, each fading in, staying for a moment and fading out.
struct FadeListAnimationConfig {
    float fadeInDuration = 0.5f, holdDuration = 1, fadeOutDuration = 0.5f, delayBetweenItems = 0.2f;
    engine::EaseKind easeType = engine::EaseKind::InOutSine;

    /// An endless sequence, ready to be played. Makes all things invisible at once. None when there is
    /// nothing to show.
    std::optional<engine::Sequence> FadeListTween(
        const std::vector<engine::Ref<engine::Node>>& canvasGroups) const;
};

/// A clock that jerks from side to side, rests, and begins again.
struct TimerLoopAnimationConfig {
    float RotationAngle = 6, DurationPerJerk = 0.2f, PauseBetweenJerks = 0.03f;
    int JerkCount = 5;
    float ReturnToCenterDuration = 0.1f, PauseBetweenSeries = 0.5f;

    /// An endless sequence, ready to be played. Ends the clock's other tweens.
    engine::Sequence GetTickingLoopSequence(engine::Node& clock) const;
};

}  // namespace ui
