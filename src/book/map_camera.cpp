#include "book/map_camera.h"

#include <algorithm>

namespace book {

using engine::Box;
using engine::Vec2;

namespace {

/// When the picture is smaller than the screen, the limits cross: then it stays in the middle.
float Limit(float value, float min, float max) {
    return min > max ? (min + max) / 2 : std::clamp(value, min, max);
}

}  // namespace

MapCamera::MapCamera(const Options& options) : _options(options) {
    CalculateFullSize();
    _size = _fullSize;
    SetPosition(Center());
}

void MapCamera::CalculateFullSize() {
    constexpr float LeastFree = 0.1f;
    const Vec2 picture = _options.picture.Size(), slot = _options.largestSlot;
    const float free = std::max(LeastFree, 1 - _options.covered - _options.topBorder - _options.bottomBorder);
    const float height = picture.y / free;
    const float slotSize = std::max(slot.y, slot.x / _options.aspect) / 2;
    const float width = picture.x * (1 + 2 * _options.horizontalBorders);
    _fullSize = std::max({width / _options.aspect / 2, height / 2, slotSize * (1 + _options.topBorder)});
}

float MapCamera::StartSize() const {
    const bool isAdaptive = _options.largestSlot != Vec2(0);
    const float near = isAdaptive ? _fullSize * (1 - _options.topBorder)
                                  : Clamp(_options.picture.Size().y / 2 / (1 - _options.covered));
    const float borders = isAdaptive ? 2 * _options.horizontalBorders : 0;
    const bool isWidthSeen = _options.picture.Size().x * (1 + borders) <= 2 * near * _options.aspect;
    return isWidthSeen ? _fullSize : near;
}

Vec2 MapCamera::Home() const {
    return Center() - Vec2(0, _size * (_options.covered - _options.topBorder));
}

float MapCamera::Clamp(float size) const {
    return std::clamp(size, std::min(_options.minSize, _fullSize), _fullSize);
}

void MapCamera::SetSize(float size) {
    _size = Clamp(size);
    SetPosition(_position);
}

void MapCamera::SetPosition(Vec2 position) {
    const Box& picture = _options.picture;
    const float height = 2 * _size, width = height * _options.aspect;
    const float side = width * (0.5f - _options.horizontalBorders);
    _position.x = Limit(position.x, picture.min.x + side, picture.max.x - side);
    _position.y =
        Limit(position.y, picture.min.y + height * (0.5f - _options.bottomBorder - _options.covered),
              picture.max.y - height * (0.5f - _options.topBorder));
}

void MapCamera::SetView(Vec2 position, float size) {
    _size = Clamp(size);
    _position = position;
}

void MapCamera::SetCovered(float covered) {
    _options.covered = covered;
    SetPosition(_position);
}

void MapCamera::SetAspect(float aspect) {
    if (_options.aspect == aspect) return;
    const bool isFull = _size == _fullSize;
    _options.aspect = aspect;
    CalculateFullSize();
    SetSize(isFull ? _fullSize : _size);
}

void MapCamera::Move(Vec2 from, Vec2 to) {
    SetPosition(_position + ToPicture(from) - ToPicture(to));
}

void MapCamera::Zoom(float multiplier, Vec2 from, Vec2 to) {
    const Vec2 seen = ToPicture(from);
    _size = Clamp(_size * multiplier);
    SetPosition(_position + seen - ToPicture(to));
}

MapCamera::Target MapCamera::FocusOn(const Box& part) const {
    constexpr float Share = 0.6f, LeastFree = 0.1f;
    const Vec2 extents = part.Size() / 2.0f;
    const float free = std::max(LeastFree, 1 - _options.covered - _options.topBorder);
    const float size = Clamp(std::max(extents.x / (_options.aspect * Share), extents.y / (free * Share)));
    return {part.Center() - Vec2(0, size * (_options.covered - _options.topBorder)), size};
}

Vec2 MapCamera::Reveal(const Box& part, float buttons) const {
    const Vec2 half{_size * _options.aspect, _size};
    const Box free{{-half.x, half.y * (2 * (_options.covered + buttons) - 1)},
                   {half.x, half.y * (1 - _options.topBorder)}};
    // The positions at which the part's upper right and its lower left corner are just in sight.
    const Vec2 from = part.max - free.max, to = part.min - free.min;
    return {Limit(_position.x, from.x, to.x), Limit(_position.y, from.y, to.y)};
}

}  // namespace book
