/*
 * Collects a visual's quads into parts that share material, texture and constants. Begin opens a
 * part or continues the last one, and Quad adds corners to it, so Begin has to come first after
 * each Clear.
 */
#include "engine/batch.h"

#include <algorithm>
#include <glm/common.hpp>

#include "engine/texture.h"

namespace engine {

uint32_t PackColor(Color color) {
    const float alpha = std::clamp(color.a, 0.0f, 1.0f);
    // Adding 0.5 rounds to the nearest byte. Red 1, green 0.5, blue 0 at alpha 0.5 become 128, 64,
    // 0 and 128, packed as 0x80004080 with red in the lowest byte.
    auto channel = [&](float value) { return uint32_t(std::clamp(value, 0.0f, 1.0f) * alpha * 255 + 0.5f); };
    return channel(color.r) | channel(color.g) << 8 | channel(color.b) << 16 |
           uint32_t(alpha * 255 + 0.5f) << 24;
}

void Batch::Clear() {
    _parts.clear();
    _corners.clear();
    _constants.clear();
}

void Batch::Begin(Material material, std::shared_ptr<Texture> texture,
                  std::initializer_list<Constant> constants) {
    if (!_parts.empty()) {
        // The last part's constants are the tail of the list, so comparing up to the end also
        // catches a different number of them.
        const Part& last = _parts.back();
        if (last.material == material && last.texture == texture &&
            std::equal(constants.begin(), constants.end(), _constants.begin() + last.firstConstant,
                       _constants.end()))
            return;
    }
    // The bounds start inside out, so the first corner sets both ends.
    _parts.push_back({material,
                      std::move(texture),
                      int(_corners.size()),
                      0,
                      int(_constants.size()),
                      int(constants.size()),
                      {Vec2(1e9f), Vec2(-1e9f)}});
    _constants.insert(_constants.end(), constants);
}

void Batch::Quad(const Corner (&corners)[4]) {
    Part& part = _parts.back();
    for (const Corner& corner : corners) {
        part.bounds.min = glm::min(part.bounds.min, corner.position);
        part.bounds.max = glm::max(part.bounds.max, corner.position);
        _corners.push_back(corner);
    }
    part.cornerCount += 4;
}

void Batch::Quad(const Box& place, const Box& uv, uint32_t color) {
    Quad({{place.min, uv.min, color},
          {{place.max.x, place.min.y}, {uv.max.x, uv.min.y}, color},
          {place.max, uv.max, color},
          {{place.min.x, place.max.y}, {uv.min.x, uv.max.y}, color}});
}

}  // namespace engine
