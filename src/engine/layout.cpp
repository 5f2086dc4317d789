#include "engine/layout.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <glm/common.hpp>

#include "engine/time.h"
#include "engine/visuals.h"

namespace engine {

namespace {

template <class Call>
void ForEachPlaced(const Node& node, Call&& call) {
    for (size_t i = 0; i < node.ChildCount(); ++i)
        if (Node& child = node.Child(i); child.IsActiveSelf() && child.HasRect()) call(child);
}

/// Puts the child's upper left corner so far to the right and down from that of its parent.
void PlaceChild(Node& child, Vec2 corner, Vec2 size) {
    Placement placement = child.GetPlacement();
    placement.anchorMin = placement.anchorMax = {0, 1};
    placement.size = size;
    placement.position = {corner.x + placement.pivot.x * size.x,
                          -corner.y - (1 - placement.pivot.y) * size.y};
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
        content[across] = std::max(content[across], size[across]);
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
        PlaceChild(child, corner, size);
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

constexpr float DragThreshold = 20;  // What a finger wavers while it taps.
constexpr float SlowDown = 0.135f;   // What is left of the speed after a second.
constexpr float WheelStep = 120;
constexpr float Slowest = 5;

/// The further out, the less it gives: never more than half the window.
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
    Placement placement =
        _axis == Axis::Vertical
            ? Placement{.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {0.5f, 1}, .size = {0, 0}}
            : Placement{.anchorMin = {0, 0}, .anchorMax = {0, 1}, .pivot = {0, 0.5f}, .size = {0, 0}};
    Node& content = GetNode().AddChild("Content", placement);
    _content = &content;
    return content;
}

void Scroll::OnCreated() {
    Content();
}

float Scroll::Range() const {
    const Node* content = _content.Get();
    if (!content) return 0;
    int axis = _axis == Axis::Horizontal ? 0 : 1;
    return std::max(0.0f, content->Rect().Size()[axis] - GetNode().Rect().Size()[axis]);
}

float Scroll::Offset() const {
    const Node* content = _content.Get();
    if (!content) return 0;
    Vec2 position = content->AnchoredPosition();
    return _axis == Axis::Horizontal ? -position.x : position.y;
}

void Scroll::SetOffset(float offset) {
    if (!_content || offset == Offset()) return;
    Vec2 position = _content->AnchoredPosition();
    if (_axis == Axis::Horizontal)
        position.x = -offset;
    else
        position.y = offset;
    _content->SetAnchoredPosition(position);
    Changed.Raise();
}

float Scroll::NormalizedPosition() const {
    float range = Range();
    return range > 0 ? Offset() / range : 0;
}

void Scroll::SetNormalizedPosition(float position) {
    if (auto* layout = Content().Get<Layout>()) layout->Rebuild();
    _velocity = 0;
    SetOffset(position * Range());
}

/// The finger's place on the window, growing in the direction in which the content is pushed when scrolling
/// on.
float Scroll::Along(Vec2 screen) const {
    Pointer pointer;
    pointer.screen = screen;
    Vec2 local = GetNode().ToLocal(pointer.World());
    return _axis == Axis::Horizontal ? -local.x : local.y;
}

void Scroll::OnPressed(const Pointer&) {
    _velocity = 0;
}

bool Scroll::TakesOver(const Pointer& pointer) {
    Vec2 way = glm::abs(pointer.screen - pointer.began);
    if (_axis == Axis::Vertical) std::swap(way.x, way.y);
    if (_locked || _dragging || way.x < DragThreshold || way.x < way.y) return false;
    _dragging = true;
    _pointer = pointer.id;
    float range = Range(), offset = Offset(), inside = std::clamp(offset, 0.0f, range);
    int axis = _axis == Axis::Horizontal ? 0 : 1;
    offset = inside + Unstretch(offset - inside, GetNode().Rect().Size()[axis]);
    _grabbed = offset - Along(pointer.previous);
    return true;
}

void Scroll::OnWheel(float delta) {
    if (_locked || _dragging) return;
    _velocity = 0;
    SetOffset(std::clamp(Offset() - delta * WheelStep, 0.0f, Range()));
}

void Scroll::OnDisabled() {
    _dragging = false;
    _velocity = 0;
}

void Scroll::OnFrame() {
    float time = Time::UnscaledDelta();
    if (time <= 0) return;
    float offset = Offset(), range = Range(), inside = std::clamp(offset, 0.0f, range);
    if (_dragging) {
        const Pointer* pointer = Input::Find(_pointer);
        if (pointer && !_locked && pointer->phase != PointerPhase::Cancelled) {
            float wanted = _grabbed + Along(pointer->screen);
            inside = std::clamp(wanted, 0.0f, range);
            int axis = _axis == Axis::Horizontal ? 0 : 1;
            wanted = inside + Stretch(wanted - inside, GetNode().Rect().Size()[axis]);
            // Smoothed, for the last frame before the release is often one without a move.
            _velocity = Lerp(_velocity, (wanted - offset) / time, std::min(1.0f, 12 * time));
            SetOffset(wanted);
            if (pointer->phase != PointerPhase::Ended) return;
        }
        _dragging = false;
        return;
    }
    if (offset != inside) {
        // Back to the edge, without swinging over it.
        _velocity *= std::exp(-20 * time);
        float next = inside + (offset - inside) * std::exp(-12 * time) + _velocity * time;
        if (std::abs(next - inside) < 0.5f || (next - inside) * (offset - inside) < 0) {
            next = inside;
            _velocity = 0;
        }
        SetOffset(next);
    } else if (_velocity != 0) {
        _velocity *= std::pow(SlowDown, time);
        if (std::abs(_velocity) < Slowest) _velocity = 0;
        SetOffset(offset + _velocity * time);
    }
}

}  // namespace engine
