#pragma once

#include <functional>

#include "engine/node.h"
#include "engine/tween.h"

namespace economy {

/// A prize on a window opens: it shakes, springs up and vanishes, and its rewards appear.
///
///     _opening = {star, {}};
///     _opening.Play([this] { ShowRewards(); }, {});
struct PlayerProfileRewardChestOpenAnimation {
    engine::Ref<engine::Node> _chest, _rewards;  ///< Either may have been left out.
    float _openAnimationDuration = 0.55f;
    float _openScale = 1.18f;
    float _delayBeforeRewards = 0.2f;

    void Play(std::function<void()> onRewardsReady, std::function<void()> onComplete);
    /// Closes it again for the next time.
    void Reset();

  private:
    engine::TweenHandle _openSequence;
};

}  // namespace economy
