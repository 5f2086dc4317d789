#pragma once

#include "menu/menu_page.h"

namespace menu {

/// A card for every live event that can be seen when the page is first opened.
class EventsMenuPage : public MenuPagePopUp {
  protected:
    void OnCreated() override;

  private:
    void CardIsGone();
    int _cards = 0;
    engine::Ref<engine::Node> _zeroEventsView;
};

}  // namespace menu
