#pragma once

#include <functional>

namespace engine {

/// The numbers are stored in configuration.
enum class EaseKind {
    Unset = 0,
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    Flash,
    InFlash,
    OutFlash,
    InOutFlash,
    Zero,
    Curve = 37
};

/// Maps a tween's progress, 0 to 1, to its factor, which may leave that range. Built from a kind or any
/// function.
class Ease {
  public:
    Ease(EaseKind kind = EaseKind::OutQuad, float overshoot = 1.70158f)
        : _kind(kind), _overshoot(overshoot) {}
    Ease(std::function<float(float)> curve) : _kind(EaseKind::Curve), _curve(std::move(curve)) {}
    float operator()(float progress) const;

  private:
    EaseKind _kind;
    float _overshoot = 1.70158f;
    std::function<float(float)> _curve;
};

}  // namespace engine
