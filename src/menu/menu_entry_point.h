#pragma once

#include "engine/node.h"
#include "engine/signal.h"

namespace menu {

class MenuPopUp;

/// The menu's scene: the same top bar as on the boards, and the menu's pages below it.
class MenuEntryPoint : public engine::Component {
  public:
    engine::Signal<> OnPlayButtonClicked, SettingsButtonClicked;
    void Initialize();
    MenuPopUp& Menu() const { return *_menuPopUp; }

  private:
    engine::Ref<MenuPopUp> _menuPopUp;
};

void BuildMenuScene(engine::Node& root);

}  // namespace menu
