#pragma once

#include <array>

#include "engine/node.h"
#include "engine/tween.h"

namespace engine {
class Particles;
}
namespace board {
class Sticker;
}

namespace core {

/// Draws the eye to two stickers that belong together: both sparkle, swell and lean towards each other.
/// However this ends, the stickers look as before.
class SoftTutorPlusWrapper : public engine::Component {
  public:
    static SoftTutorPlusWrapper& Create(engine::Node& parent);
    /// Replaces the present pair.
    void StartAnimation(board::Sticker& first, board::Sticker& second);
    void Stop();
    bool IsPlaying() const { return _pair[0].tween.IsAlive() || _pair[1].tween.IsAlive(); }

  protected:
    void OnDisabled() override { Stop(); }

  private:
    struct AnimatedTargetState {
        engine::Ref<board::Sticker> sticker;
        engine::Ref<engine::Particles> glow;
        float moveProgress = 0;
        engine::TweenHandle tween;
    };
    void Animate(AnimatedTargetState& state, const AnimatedTargetState& partner);
    void Lean(AnimatedTargetState& state, const AnimatedTargetState& partner);
    void Restore(AnimatedTargetState& state);

    std::array<AnimatedTargetState, 2> _pair;
};

}  // namespace core
