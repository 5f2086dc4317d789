#include "core/pop_ups/anchored_pop_up.h"

#include <algorithm>

#include "engine/stage.h"
#include "live/icon_slots.h"

namespace core {

using namespace engine;

Node& AnchoredPopUp::Bubble(Vec2 size) {
    AddCloseButton(ui::AddTouchArea(GetNode(), Place::Fill()));

    // The anchor stands on the target, the bubble above it. At the top of the screen the anchor is turned
    // upside down, and the bubble in it once more, so that it hangs below the target and can still be read.
    constexpr float Distance = 110, Margin = 24, TopBar = 170;
    Node& anchor = GetNode().AddChild("Anchor", Place::Center({}, {0, 0}));
    _anchor = anchor;
    // The bubble's tip is the corner of a square below the paper, in the colour of its edge.
    constexpr Color Edge = Color::Hex(0x7f6f95);
    Node& aim = anchor.AddChild("Aim", Place::Center({0, Distance - 8}, {64, 64}));
    aim.Add<Panel>(PanelStyle{.top = Edge, .bottom = Edge, .radius = 10}).SetCatchesInput(false);
    aim.SetRotation(45);
    Node& upright = anchor.AddChild("Upright", Place::Center({0, Distance + size.y / 2}, size));
    Node& room = upright.AddChild("Room", Place::Fill(-Margin, 0, -Margin, -TopBar));
    _mirror = {room, {anchor, upright}};
    _offset = {room, {upright}};
    _deactivate.intersectsWithTarget = upright;
    Node& bubble = ui::AddPanel(upright, Place::Fill(), ui::Theme::Window()).GetNode();
    AnimateWindow(bubble);
    return bubble;
}

void AnchoredPopUp::Follow(Ref<Node> target) {
    _target = std::move(target);
    _deactivate.Reset();
    _deactivate.deactivateTargets.clear();
    if (const auto* slots = Stage::Scene().GetInChildren<live::IconSlotService>())
        for (const auto& face : slots->OfferFaces()) _deactivate.deactivateTargets.push_back({{face}, face});
    Place();
}

void AnchoredPopUp::Place() {
    if (!_target) return;
    constexpr float Edge = 80;
    const Box screen = GetNode().Rect();
    const Vec2 target = GetNode().ToLocal(_target->WorldPosition());
    _anchor->SetAnchoredPosition({std::clamp(target.x, screen.min.x + Edge, screen.max.x - Edge), target.y});
    _mirror.Reset();
    _offset.Reset();
    _mirror.Check();
    _offset.Check();
    _deactivate.Check();
}

void AnchoredPopUp::OnLateFrame() {
    // A pop-up that fades out no longer moves.
    if (!GetNode().IsInteractable()) return;
    _target && _target->IsActive() ? Place() : HidePopUp();
}

}  // namespace core
