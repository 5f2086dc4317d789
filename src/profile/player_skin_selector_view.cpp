/*
 * Builds a grid of round buttons, one per skin, and moves a green ring and check mark to the one
 * tapped. Each button has its own mark, created hidden, and selecting switches them by index. A
 * tap moves the mark first and then tells the caller.
 */
#include "profile/player_skin_selector_view.h"

#include <algorithm>

#include "ui/cell_size_scaler.h"

namespace profile {

using namespace engine;

namespace {

constexpr int Columns = 6;
constexpr float Item = 106;

Node& AddSelectedView(Node& item) {
    Node& view = item.AddChild("Selected", Place::Fill(), false);
    const PanelStyle ring{
        .top = Clear, .bottom = Clear, .radius = 999, .rim = 9, .rimColor = ui::Theme::Green.deep};
    // The ring lies over the button, so it must let taps through.
    ui::AddPanel(view, Place::Fill(-4, -4, -4, -4), ring).SetCatchesInput(false);
    Node& mark =
        ui::AddPanel(view, Place::Center({40, 40}, {44, 44}), ui::Theme::Badge(ui::Theme::Green)).GetNode();
    ui::AddPicture(mark, "check", {0, 0}, {32, 32});
    return view;
}

}  // namespace

PlayerSkinSelectorView& PlayerSkinSelectorView::Create(Node& parent, const Placement& placement,
                                                       bool setFrame) {
    Node& node = parent.AddChild("Selector", placement);
    node.Add<Layout>(Layout::Options{.columns = Columns});
    node.Add<ui::CellSizeScalerGridLayoutGroup>();
    auto& selector = node.Add<PlayerSkinSelectorView>();
    selector._setFrame = setFrame;
    return selector;
}

void PlayerSkinSelectorView::Initialize(const std::vector<Sprite>& skins, const Sprite& selected,
                                        Selected onSelected) {
    // A later call changes neither the skins, the mark nor the callback. An empty list leaves the
    // grid open to be filled by another call.
    if (!_skins.empty()) return;
    _skins = skins;
    _onSelected = std::move(onSelected);
    for (size_t i = 0; i < skins.size(); ++i) {
        Node& cell = GetNode().AddChild("Skin", Place::Center({0, 0}, Vec2(Item)));
        Node& item = cell.AddChild("Item", Place::Center({0, 0}, Vec2(Item)));
        item.Add<Panel>(ui::Theme::Badge({White, ui::Theme::Cream}));
        ui::AddPicture(item, skins[i], {0, 0}, Vec2(Item) * (_setFrame ? 1.0f : 0.68f));
        _selectedViews.push_back(AddSelectedView(item));
        item.Add<ui::ScaleButton>([this, i] {
            Select(i);
            // Reads the member copy, because the list passed in may be gone by the time of a tap.
            _onSelected(_skins[i]);
        });
    }
    // An unknown skin gives an index equal to the size, which the remainder turns into 0, the
    // first skin: 5 % 5 is 0. The max avoids dividing by zero on an empty list. The callback is
    // not called here.
    Select(size_t(std::ranges::find(skins, selected) - skins.begin()) % std::max<size_t>(1, skins.size()));
}

void PlayerSkinSelectorView::Select(size_t index) {
    for (size_t i = 0; i < _selectedViews.size(); ++i) _selectedViews[i]->SetActive(i == index);
}

}  // namespace profile
