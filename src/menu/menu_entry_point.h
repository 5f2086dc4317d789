#pragma once

#include "engine/node.h"
#include "engine/signal.h"

namespace menu {

class MenuPopUp;

/// The menu's scene: the top bar that the boards have too, and the menu's pages under it.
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
