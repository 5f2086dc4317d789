#include "core/pop_ups/anchored_pop_up.h"

#include <algorithm>

namespace core {

using namespace engine;

Node& AnchoredPopUp::Bubble(Vec2 size) {
    AddCloseButton(ui::AddTouchArea(GetNode(), Place::Fill()));

    Node& bubble = ui::AddPanel(GetNode(), Place::Center({}, size), ui::Theme::Window()).GetNode();
    _bubble = bubble;
    // The bubble's tip is the corner of a square below the paper, in the colour of its edge.
    constexpr Color Edge = Color::Hex(0x7f6f95);
    Node& aim = GetNode().AddChild("Aim", Place::Center({}, {64, 64}));
    _aim = aim;
    aim.Add<Panel>(PanelStyle{.top = Edge, .bottom = Edge, .radius = 10}).SetCatchesInput(false);
    aim.SetRotation(45);
    aim.SetSiblingIndex(bubble.SiblingIndex());
    AnimateWindow(bubble);
    return bubble;
}

void AnchoredPopUp::Follow(Ref<Node> target) {
    _target = std::move(target);
    Place();
}

void AnchoredPopUp::Place() {
    if (!_target) return;
    constexpr float Distance = 110, Margin = 24, TopBar = 170;
    const Box screen = GetNode().Rect();
    const Vec2 half = _bubble->Size() / 2.0f;
    const Vec2 target = GetNode().ToLocal(_target->WorldPosition());
    const bool fitsAbove = target.y + Distance + 2 * half.y <= screen.max.y - TopBar;
    const float side = fitsAbove ? 1 : -1;
    const float room = std::max(screen.max.x - half.x - Margin, 0.0f);
    _bubble->SetAnchoredPosition({std::clamp(target.x, -room, room), target.y + side * (Distance + half.y)});
    _aim->SetAnchoredPosition(
        {std::clamp(target.x, screen.min.x + 80, screen.max.x - 80), target.y + side * (Distance - 8)});
}

void AnchoredPopUp::OnLateFrame() {
    // A pop-up that fades out no longer moves.
    if (!GetNode().IsInteractable()) return;
    _target && _target->IsActive() ? Place() : HidePopUp();
}

}  // namespace core
