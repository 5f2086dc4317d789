#include "menu/menu_page.h"

#include "engine/view.h"

namespace menu {

using namespace engine;

MenuPagePopUp::MenuPagePopUp() {
    popUpAnimatorShow.Add([this] { return Slide(_side, 0); });
    popUpAnimatorHide.Add([this] { return Slide(0, _side); });
}

void MenuPagePopUp::Show(int side) {
    _side = float(side);
    ShowPopUp();
}

void MenuPagePopUp::Hide(int side) {
    _side = float(side);
    HidePopUp();
}

Tween MenuPagePopUp::Slide(float from, float to) const {
    const float width = View::CanvasSize().x;
    GetNode().SetAnchoredPosition({from * width, 0});
    return AnchoredMoveTo(GetNode(), {to * width, 0}, from == to ? 0 : 0.28f).SetEase(EaseKind::OutCubic);
}

}  // namespace menu
