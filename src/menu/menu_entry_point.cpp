/*
 * Assembles the menu's interface on one canvas and passes the clicks of its parts on as signals of
 * the entry point, so that listeners need not know the parts.
 */
#include "menu/menu_entry_point.h"

#include "core/core_pop_up.h"
#include "engine/canvas.h"
#include "menu/menu_pop_up.h"
#include "profile/player_profile_views.h"

namespace menu {

using namespace engine;

// Initialize is not called here; Menu() can be used only after it.
void BuildMenuScene(Node& root) {
    ui::AddBackground(Canvas::Create(root, "Ground", Layer::Background));
    root.AddChild("MenuEntryPoint").Add<MenuEntryPoint>();
}

void MenuEntryPoint::Initialize() {
    Node& canvas = Canvas::Create(GetNode(), "Interface");
    _menuPopUp = MenuPopUp::Create(canvas);
    _menuPopUp->OnPlayButtonClicked.SubscribeForever([this] { OnPlayButtonClicked.Raise(); });

    auto& topBar = core::CorePopUp::Create(canvas);
    topBar.SetBackButtonVisible(false);
    topBar.SettingsButtonClicked.SubscribeForever([this] { SettingsButtonClicked.Raise(); });
    profile::PlayerProfileView::Create(canvas, {0, 1}, {30, -34}, 116);
}

}  // namespace menu
