#pragma once

#include <cstdint>
#include <glm/vec2.hpp>

namespace engine {

using Vec2 = glm::vec2;

struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    /// From 0xRRGGBB, as themes write their colours.
    static constexpr Color Hex(uint32_t rgb, float alpha = 1) {
        return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
    }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    bool operator==(const Color&) const = default;
};

constexpr Color White{};
constexpr Color Clear{1, 1, 1, 0};

/// An axis-parallel rectangle; y grows upwards, as everywhere in the game.
struct Box {
    Vec2 min{0}, max{0};

    static Box Around(Vec2 center, Vec2 size) { return {center - size * 0.5f, center + size * 0.5f}; }
    Vec2 Size() const { return max - min; }
    Vec2 Center() const { return (min + max) * 0.5f; }
    bool Contains(Vec2 p) const { return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y; }
    bool Overlaps(const Box& o) const {
        return min.x < o.max.x && max.x > o.min.x && min.y < o.max.y && max.y > o.min.y;
    }
    bool operator==(const Box&) const = default;
};

inline float Lerp(float from, float to, float t) {
    return from + (to - from) * t;
}
inline Vec2 Lerp(Vec2 from, Vec2 to, float t) {
    return from + (to - from) * t;
}
inline Color Lerp(Color a, Color b, float t) {
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

/// A 2D affine transform: x' = a·x + c·y + tx, y' = b·x + d·y + ty.
struct Affine {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    Vec2 Apply(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    Vec2 ApplyVector(Vec2 v) const { return {a * v.x + c * v.y, b * v.x + d * v.y}; }
    Affine operator*(const Affine& o) const {
        return {a * o.a + c * o.b, b * o.a + d * o.b,        a * o.c + c * o.d,
                b * o.c + d * o.d, a * o.tx + c * o.ty + tx, b * o.tx + d * o.ty + ty};
    }
    /// A flattened transform (scale 0) has no inverse. Then the linear part is the identity's, never NaN.
    Affine Inverse() const {
        float det = a * d - b * c;
        if (det > -1e-12f && det < 1e-12f) return {1, 0, 0, 1, -tx, -ty};
        float s = 1 / det;
        return {d * s, -b * s, -c * s, a * s, (c * ty - d * tx) * s, (b * tx - a * ty) * s};
    }
};

}  // namespace engine
