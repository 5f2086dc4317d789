#include "menu/zoom_input.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "engine/time.h"
#include "engine/view.h"

namespace menu {

using namespace engine;

namespace {

constexpr float ZoomSpeed = 0.33f, WheelStep = 0.3f, MaxScale = 5;

}  // namespace

void ZoomInput::Reset() {
    SetZoomActive(false);
    GetNode().SetScale(1);
    GetNode().SetAnchoredPosition({0, 0});
}

void ZoomInput::OnFrame() {
    std::array<Vec2, 2> fingers;
    size_t count = 0;
    for (const Pointer& pointer : Input::Pointers()) {
        if (pointer.phase == PointerPhase::Ended || pointer.phase == PointerPhase::Cancelled) continue;
        if (count < fingers.size()) fingers[count] = pointer.screen;
        ++count;
    }
    if (count != fingers.size()) return SetZoomActive(false);

    const float distance = glm::distance(fingers[0], fingers[1]);
    if (!_isZoomActive) {
        _prevDist = distance;
        SetZoomActive(true);
    }
    const float delta = (distance - std::exchange(_prevDist, distance)) * Time::UnscaledDelta() * ZoomSpeed;
    Zoom(delta, View::ScreenToWorld((fingers[0] + fingers[1]) / 2.0f));
}

bool ZoomInput::OnWheel(float delta) {
    Zoom(delta * WheelStep, _customScroll->GetNode().WorldRect().Center());
    return true;
}

void ZoomInput::SetZoomActive(bool isActive) {
    if (isActive == _isZoomActive) return;
    _isZoomActive = isActive;
    _customScroll->SetLocked(isActive);
    _customScroll->StopMoving();
    (isActive ? OnZoomStart : OnZoomEnd).Raise();
}

void ZoomInput::Zoom(float delta, Vec2 world) {
    Node& content = GetNode();
    const float scale = std::clamp(content.Scale().x + delta, 1.0f, MaxScale);
    if (scale != content.Scale().x) {
        const Vec2 local = content.ToLocal(world);
        content.SetScale(scale);
        content.SetWorldPosition(content.WorldPosition() + world - content.ToWorld(local));
        _customScroll->Clamp();
    }
    OnZoom.Raise(delta);
}

}  // namespace menu
