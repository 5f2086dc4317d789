#include "engine/layout.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "engine/scroll_to.h"
#include "engine/time.h"
#include "engine/visuals.h"

namespace engine {

namespace {

template <class Call>
void ForEachPlaced(const Node& node, Call&& call) {
    for (size_t i = 0; i < node.ChildCount(); ++i)
        if (Node& child = node.Child(i); child.IsActiveSelf() && child.HasRect()) call(child);
}

bool IsStretched(const Node& child, int axis) {
    const Placement& placement = child.GetPlacement();
    return placement.anchorMin[axis] != placement.anchorMax[axis];
}

/// Places the child's upper left corner, counted to the right and down from that of its parent. Across the
/// layout a stretched child keeps following its parent's size.
void PlaceChild(Node& child, Vec2 corner, Vec2 size, int across = -1) {
    Placement placement = child.GetPlacement();
    const Vec2 position{corner.x + placement.pivot.x * size.x, -corner.y - (1 - placement.pivot.y) * size.y};
    for (int axis : {0, 1}) {
        if (axis == across && IsStretched(child, axis)) continue;
        placement.anchorMin[axis] = placement.anchorMax[axis] = axis == 0 ? 0 : 1;
        placement.size[axis] = size[axis];
        placement.position[axis] = position[axis];
    }
    if (placement != child.GetPlacement()) child.SetPlacement(placement);
}

}  // namespace

void Layout::SetOptions(const Options& options) {
    if (options == _options) return;
    _options = options;
    Rebuild();
}

void Layout::Rebuild() {
    ForEachPlaced(GetNode(), [](Node& child) {
        if (auto* inner = child.Get<Layout>()) inner->Rebuild();
    });
    Arrange();
}

void Layout::OnLateFrame() {
    if (_arranged != Signature()) Arrange();
}

uint64_t Layout::Signature() const {
    uint64_t signature = 14695981039346656037u;
    auto mix = [&](const void* data, size_t size) {
        uint64_t word = 0;
        std::memcpy(&word, data, size);
        signature = (signature ^ word) * 1099511628211u;
        signature ^= signature >> 29;
    };
    Vec2 size = GetNode().Rect().Size();
    mix(&size, sizeof size);
    ForEachPlaced(GetNode(), [&](Node& child) {
        Node* address = &child;
        size = child.Rect().Size();
        mix(&address, sizeof address);
        mix(&size, sizeof size);
    });
    return signature;
}

void Layout::Arrange() {
    const Node& node = GetNode();
    const int along = _options.axis == Axis::Horizontal ? 0 : 1, across = 1 - along;
    const bool isGrid = _options.columns > 1;
    Vec2 content(0), cell = _options.cell;
    int count = 0;
    ForEachPlaced(node, [&](Node& child) {
        Vec2 size = child.Rect().Size();
        if (++count == 1 && cell == Vec2(0)) cell = size;
        content[along] += size[along] + (count > 1 ? _options.spacing : 0);
        if (isGrid || !IsStretched(child, across)) content[across] = std::max(content[across], size[across]);
    });
    if (isGrid && count > 0) {
        Vec2 cells(0);
        cells[across] = float(std::min(count, _options.columns));
        cells[along] = float((count + _options.columns - 1) / _options.columns);
        content = cells * cell + (cells - 1.0f) * _options.spacing;
    }
    if (_options.fitContent) FitTo(content + 2 * _options.padding);

    Vec2 room = node.Rect().Size() - 2 * _options.padding;
    Vec2 start = Vec2(_options.padding) + (room - content) * _options.align;
    int index = 0;
    Vec2 corner = start;
    ForEachPlaced(node, [&](Node& child) {
        if (isGrid) {
            Vec2 step(0);
            step[across] = float(index % _options.columns);
            step[along] = float(index / _options.columns);
            ++index;
            PlaceChild(child, start + step * (cell + _options.spacing), cell);
            return;
        }
        Vec2 size = child.Rect().Size();
        corner[across] = _options.padding + (room[across] - size[across]) * _options.align;
        PlaceChild(child, corner, size, across);
        corner[along] += size[along] + _options.spacing;
    });
    uint64_t before = std::exchange(_arranged, Signature());
    if (!_options.fitContent || before == _arranged || !node.Parent()) return;
    if (auto* outer = node.Parent()->Get<Layout>(); outer && outer->_arranged != outer->Signature())
        outer->Arrange();
}

void Layout::FitTo(Vec2 content) {
    Placement placement = GetNode().GetPlacement();
    for (int axis : {0, 1})
        if (placement.anchorMin[axis] == placement.anchorMax[axis]) placement.size[axis] = content[axis];
    if (placement != GetNode().GetPlacement()) GetNode().SetPlacement(placement);
}

namespace {

constexpr float SlowDown = 0.135f;  // The part of the speed that is left after a second.
constexpr float WheelStep = 120;
constexpr float Slowest = 5;

/// Smaller differences are invisible rounding errors.
constexpr float Nothing = 0.01f;

/// The further the content is dragged out, the less it follows: never more than half the window.
float Stretch(float beyond, float window) {
    return beyond * window / (2 * std::abs(beyond) + window);
}
float Unstretch(float shown, float window) {
    return shown * window / std::max(window - 2 * std::abs(shown), window * 0.01f);
}

}  // namespace

Node& Scroll::Content() {
    if (Node* content = _content.Get()) return *content;
    if (!GetNode().Get<Mask>()) GetNode().Add<Mask>();
    const Placement placements[] = {
        {.anchorMin = {0, 0}, .anchorMax = {0, 1}, .pivot = {0, 0.5f}, .size = {0, 0}},
        {.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {0.5f, 1}, .size = {0, 0}},
        {.anchorMin = {0.5f, 0.5f}, .anchorMax = {0.5f, 0.5f}, .size = {0, 0}}};
    Node& content = GetNode().AddChild("Content", placements[int(_axis)]);
    _content = &content;
    return content;
}

void Scroll::OnCreated() {
    Content();
}

Vec2 Scroll::Range() const {
    const Node* content = _content.Get();
    if (!content) return Vec2(0);
    return glm::max(content->Rect().Size() * content->Scale() - GetNode().Rect().Size(), Vec2(0));
}

Vec2 Scroll::Offset() const {
    const Node* content = _content.Get();
    if (!content) return Vec2(0);
    const Box window = GetNode().Rect(), rect = content->Rect();
    const Vec2 place = content->Position(), scale = content->Scale();
    return {window.min.x - place.x - rect.min.x * scale.x, place.y + rect.max.y * scale.y - window.max.y};
}

void Scroll::SetOffset(Vec2 offset) {
    if (!_content) return;
    Vec2 way = offset - Offset();
    for (int axis : {0, 1})
        if (!Moves(axis) || std::abs(way[axis]) < Nothing / 2) way[axis] = 0;
    if (way == Vec2(0)) return;
    _content->SetAnchoredPosition(_content->AnchoredPosition() + Vec2(-way.x, way.y));
    Changed.Raise();
}

float Scroll::NormalizedPosition() const {
    const float range = Range()[MainAxis()];
    return range > 0 ? Offset()[MainAxis()] / range : 0;
}

void Scroll::SetNormalizedPosition(float position) {
    if (auto* layout = Content().Get<Layout>()) layout->Rebuild();
    _velocity = Vec2(0);
    Vec2 offset = Offset();
    offset[MainAxis()] = position * Range()[MainAxis()];
    SetOffset(offset);
}

TweenHandle ScrollTo(Scroll& scroll, float position, float seconds) {
    KillTweens(&scroll);
    return Number(scroll.NormalizedPosition(), position, seconds,
                  [&scroll](float at) { scroll.SetNormalizedPosition(at); })
        .SetEase(EaseKind::InOutSine)
        .SetTarget(&scroll)
        .Link(scroll.GetNode(), true)
        .Play();
}

void Scroll::Clamp() {
    _velocity = Vec2(0);
    SetOffset(glm::clamp(Offset(), Vec2(0), Range()));
}

void Scroll::Shift(float delta) {
    Vec2 way(0);
    way[MainAxis()] = delta;
    _grabbed += way;
    SetOffset(Offset() + way);
}

/// The finger's place on the window. It grows in the direction in which the content moves when the player
/// scrolls on.
Vec2 Scroll::Along(Vec2 screen) const {
    Pointer pointer;
    pointer.screen = screen;
    const Vec2 local = GetNode().ToLocal(pointer.World());
    return {-local.x, local.y};
}

void Scroll::OnPressed(const Pointer&) {
    KillTweens(this);
    _velocity = Vec2(0);
}

bool Scroll::TakesOver(const Pointer& pointer) {
    const Vec2 way = glm::abs(pointer.screen - pointer.began);
    const float along = _axis == Axis::Both ? std::max(way.x, way.y) : way[MainAxis()];
    if (_locked || _dragging || along < DragThreshold || along < std::max(way.x, way.y)) return false;
    _dragging = true;
    _pointer = pointer.id;
    const Vec2 range = Range(), window = GetNode().Rect().Size();
    Vec2 offset = Offset();
    for (int axis : {0, 1}) {
        const float inside = std::clamp(offset[axis], 0.0f, range[axis]);
        offset[axis] = inside + Unstretch(offset[axis] - inside, window[axis]);
    }
    _grabbed = offset - Along(pointer.previous);
    return true;
}

bool Scroll::OnWheel(float delta) {
    if (_locked || _dragging) return true;
    KillTweens(this);
    _velocity = Vec2(0);
    Vec2 offset = Offset();
    offset[MainAxis()] -= delta * WheelStep;
    SetOffset(glm::clamp(offset, Vec2(0), Range()));
    return true;
}

void Scroll::OnDisabled() {
    _dragging = false;
    _velocity = Vec2(0);
}

void Scroll::OnFrame() {
    const float time = Time::UnscaledDelta();
    if (time <= 0) return;
    const Vec2 offset = Offset(), range = Range(), window = GetNode().Rect().Size();
    Vec2 next = offset;
    if (_dragging) {
        const Pointer* pointer = Input::Find(_pointer);
        if (!pointer || pointer->phase == PointerPhase::Cancelled) {
            _dragging = false;
            return;
        }
        KillTweens(this);
        // While it is locked the finger goes on alone. Afterwards it holds the content where it is then.
        if (_locked) _grabbed = offset - Along(pointer->screen);
        const Vec2 wanted = _grabbed + Along(pointer->screen);
        for (int axis : {0, 1}) {
            if (!Moves(axis)) continue;
            const float inside = std::clamp(wanted[axis], 0.0f, range[axis]);
            next[axis] = inside + Stretch(wanted[axis] - inside, window[axis]);
            // The speed is smoothed, since in the last frame before the release the finger often doesn't
            // move.
            _velocity[axis] =
                Lerp(_velocity[axis], (next[axis] - offset[axis]) / time, std::min(1.0f, 12 * time));
        }
        _dragging = pointer->phase != PointerPhase::Ended;
        // A hurried tap may slip. It throws nothing, or the next tap would only stop the content.
        constexpr float ShortestThrow = 3 * DragThreshold;
        if (!_dragging && glm::distance(pointer->screen, pointer->began) < ShortestThrow) _velocity = Vec2(0);
        return SetOffset(next);
    }
    for (int axis : {0, 1})
        if (Moves(axis)) next[axis] = Glide(offset[axis], range[axis], _velocity[axis], time);
    SetOffset(next);
}

/// Where content that nobody holds is after this time.
float Scroll::Glide(float offset, float range, float& velocity, float time) {
    const float inside = std::clamp(offset, 0.0f, range);
    if (std::abs(offset - inside) > Nothing) {
        // The content returns to the edge without swinging over it.
        velocity *= std::exp(-20 * time);
        const float next = inside + (offset - inside) * std::exp(-12 * time) + velocity * time;
        if (std::abs(next - inside) >= 0.5f && (next - inside) * (offset - inside) >= 0) return next;
        velocity = 0;
        return inside;
    }
    if (velocity == 0) return offset;
    velocity *= std::pow(SlowDown, time);
    if (std::abs(velocity) < Slowest) velocity = 0;
    return offset + velocity * time;
}

}  // namespace engine
