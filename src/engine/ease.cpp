#include "engine/ease.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr float Pi = 3.14159265358979f;

// Every family is described by its way in; out and in-out are that way mirrored.
enum class Family { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Elastic, Back, Bounce };

float BounceOut(float t) {
    constexpr float Width = 2.75f, Steepness = 7.5625f;
    if (t < 1 / Width) return Steepness * t * t;
    if (t < 2 / Width) return Steepness * (t - 1.5f / Width) * (t - 1.5f / Width) + 0.75f;
    if (t < 2.5f / Width) return Steepness * (t - 2.25f / Width) * (t - 2.25f / Width) + 0.9375f;
    return Steepness * (t - 2.625f / Width) * (t - 2.625f / Width) + 0.984375f;
}

float In(Family family, float t, float overshoot, float period) {
    if (t <= 0) return 0;
    if (t >= 1) return 1;
    switch (family) {
        case Family::Sine:
            return 1 - std::cos(t * Pi / 2);
        case Family::Quad:
            return t * t;
        case Family::Cubic:
            return t * t * t;
        case Family::Quart:
            return t * t * t * t;
        case Family::Quint:
            return t * t * t * t * t;
        case Family::Expo:
            return std::exp2(10 * (t - 1));
        case Family::Circ:
            return 1 - std::sqrt(1 - t * t);
        case Family::Elastic: {
            float amplitude = std::max(1.0f, overshoot);
            float shift = period / (2 * Pi) * std::asin(1 / amplitude);
            return -amplitude * std::exp2(10 * (t - 1)) * std::sin((t - 1 - shift) * 2 * Pi / period);
        }
        case Family::Back:
            return t * t * ((overshoot + 1) * t - overshoot);
        case Family::Bounce:
            return 1 - BounceOut(1 - t);
    }
    return t;
}

float InOut(Family family, float t, float overshoot) {
    // These swing beyond the goal. Split into two halves, the swing would look half as wide.
    if (family == Family::Back) overshoot *= 1.525f;
    constexpr float Period = 0.45f;
    if (t < 0.5f) return In(family, 2 * t, overshoot, Period) / 2;
    return 1 - In(family, 2 - 2 * t, overshoot, Period) / 2;
}

/// There and back as many times as the overshoot says, ending at the goal when that number is odd.
float Flash(float t, float overshoot) {
    float way = t * std::max(1.0f, std::round(overshoot));
    float part = std::fmod(way, 2.0f);
    return part <= 1 ? part : 2 - part;
}

}  // namespace

float Ease::operator()(float t) const {
    constexpr float Period = 0.3f;
    switch (_kind) {
        case EaseKind::Linear:
            return t;
        case EaseKind::Flash:
            return Flash(t, _overshoot);
        case EaseKind::InFlash:
            return Flash(t, _overshoot) * t;
        case EaseKind::OutFlash:
            return Flash(t, _overshoot) * (1 - t);
        case EaseKind::InOutFlash:
            return Flash(t, _overshoot) * (1 - std::fabs(2 * t - 1));
        case EaseKind::Zero:
            return 0;
        case EaseKind::Curve:
            return _curve ? _curve(t) : t;
        default:
            break;
    }
    // An unset kind, or a number without an ease, falls back to the default.
    bool known = _kind >= EaseKind::InSine && _kind <= EaseKind::InOutBounce;
    int code = int(known ? _kind : EaseKind::OutQuad) - int(EaseKind::InSine);
    auto family = Family(code / 3);
    switch (code % 3) {
        case 0:
            return In(family, t, _overshoot, Period);
        case 1:
            return 1 - In(family, 1 - t, _overshoot, Period);
        default:
            return InOut(family, t, _overshoot);
    }
}

}  // namespace engine
