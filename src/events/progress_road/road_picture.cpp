#include "events/progress_road/road_picture.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "engine/batch.h"

namespace events {

using namespace engine;

namespace {

constexpr float Rim = 11, Softness = 2;
constexpr Color Plain = Color::Hex(0xfdeacb), PlainLine = Color::Hex(0xeed4a6), Gold = Color::Hex(0xfdbb41),
                GoldLine = Color::Hex(0xfff0b8), Shadow = Color::Hex(0x4f6a80, 0.4f);

/// The direction to the left of the road.
Vec2 Side(const std::vector<Vec2>& points, size_t i) {
    const Vec2 way = points[std::min(i + 1, points.size() - 1)] - points[i == 0 ? 0 : i - 1];
    const float length = glm::length(way);
    return length > 0 ? Vec2(-way.y, way.x) / length : Vec2(0, 1);
}

/// Adds a band with soft edges along the points from first to last.
void AddBand(Batch& batch, const std::vector<Vec2>& points, size_t first, size_t last, float halfWidth,
             Color color, Vec2 offset = Vec2(0)) {
    const uint32_t solid = PackColor(color), clear = 0;
    for (size_t i = first; i < last; ++i) {
        const Vec2 from = points[i] + offset, to = points[i + 1] + offset;
        const Vec2 sideFrom = Side(points, i), sideTo = Side(points, i + 1);
        auto strip = [&](float inner, float outer, uint32_t innerColor, uint32_t outerColor) {
            batch.Quad({{from + sideFrom * inner, {}, innerColor},
                        {to + sideTo * inner, {}, innerColor},
                        {to + sideTo * outer, {}, outerColor},
                        {from + sideFrom * outer, {}, outerColor}});
        };
        strip(-halfWidth, halfWidth, solid, solid);
        strip(halfWidth, halfWidth + Softness, solid, clear);
        strip(-halfWidth, -halfWidth - Softness, solid, clear);
    }
}

}  // namespace

void RoadPicture::SetRoad(std::vector<Vec2> points, float width) {
    _points = std::move(points);
    _width = width;
    _reached = 0;
    Changed();
}

void RoadPicture::SetReached(size_t point) {
    if (point == _reached) return;
    _reached = point;
    Changed();
}

Box RoadPicture::Bounds() const {
    if (_points.empty()) return {};
    Box box{_points[0], _points[0]};
    for (const Vec2& point : _points) box.min = glm::min(box.min, point), box.max = glm::max(box.max, point);
    const Vec2 margin(_width);
    return {box.min - margin, box.max + margin};
}

void RoadPicture::Draw(Batch& batch) {
    if (_points.size() < 2) return;
    const size_t end = _points.size() - 1, reached = std::min(_reached, end);
    const float half = _width / 2;
    batch.Begin(Material::Flat);
    AddBand(batch, _points, 0, end, half, Shadow, {0, -9});
    AddBand(batch, _points, 0, end, half, White);
    AddBand(batch, _points, reached, end, half - Rim, Plain);
    AddBand(batch, _points, 0, reached, half - Rim, Gold);
    constexpr size_t Dash = 2, Gap = 2;
    for (size_t i = 0; i + Dash <= end; i += Dash + Gap)
        AddBand(batch, _points, i, i + Dash, 3, i < reached ? GoldLine : PlainLine);
}

}  // namespace events
