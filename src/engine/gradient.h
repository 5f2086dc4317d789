#pragma once

#include <algorithm>
#include <span>

#include "engine/math.h"

namespace engine {

/// The colour at a point between 0 and 1 of colours that follow one another at equal distances.
inline Color Gradient(std::span<const Color> colors, float t) {
    if (colors.empty()) return White;
    const float place = std::clamp(t, 0.0f, 1.0f) * float(colors.size() - 1);
    const size_t from = std::min(size_t(place), colors.size() - 1),
                 to = std::min(from + 1, colors.size() - 1);
    return Lerp(colors[from], colors[to], place - float(from));
}

}  // namespace engine
