#pragma once

#include <string_view>
#include <vector>

#include "menu/menu_page.h"
#include "ui/widgets.h"

namespace menu {

/// The menu itself: its pages, the bar below with a button for each page, and the way back to the board. A
/// page comes in from the side of its button, while the highlight slides there.
class MenuPopUp : public engine::Component {
  public:
    static MenuPopUp& Create(engine::Node& canvas);

    engine::Signal<> OnPlayButtonClicked;
    void Open(size_t page);
    size_t ActivePage() const { return _active; }

  private:
    struct PageButton {
        engine::Ref<MenuPagePopUp> Page;
        engine::Ref<engine::Node> Button, Icon, Text;
    };
    void Build();
    void AddPlayButton();
    template <class TPage>
    void AddPage(std::string_view title, std::string_view icon);
    void AddShopButton();
    PageButton AddPageButton(std::string_view title, std::string_view icon, std::function<void()> clicked);
    static void Animate(const PageButton& button, bool isActive);

    engine::Ref<engine::Node> _pages, _buttons, _activePanel;
    std::vector<PageButton> _pageButtons;
    size_t _active = 0;
};

}  // namespace menu
