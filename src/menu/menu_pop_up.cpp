#include "menu/menu_pop_up.h"

#include "content/catalogue/changed_catalogue.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/paying.h"
#include "engine/tween.h"
#include "menu/events_page.h"
#include "menu/gallery_page.h"
#include "menu/stories_page.h"
#include "ui/hints/universal_hint_service.h"

namespace menu {

using namespace engine;
using namespace ui;

namespace {

constexpr float BarHeight = 180;
constexpr Vec2 ButtonSize{262, BarHeight};
constexpr float ButtonsCount = 4;
constexpr float ActivateDuration = 0.3f, ActiveScale = 1.1f, DeactivateDelay = 0.1f;

}  // namespace

MenuPopUp& MenuPopUp::Create(Node& canvas) {
    auto& menu = canvas.AddChild("MenuPopUp", Place::Fill()).Add<MenuPopUp>();
    menu.Build();
    return menu;
}

void MenuPopUp::Build() {
    _pages = GetNode().AddChild("Pages", Place::Fill(0, BarHeight, 0, 0));
    // Scrolling cards fade out behind the button.
    GetNode()
        .AddChild("Fade", Place::BottomStrip(260, BarHeight))
        .Add<Panel>(PanelStyle{.top = Theme::MintDark.WithAlpha(0), .bottom = Theme::MintDark, .radius = 0})
        .SetCatchesInput(false);
    AddPlayButton();

    Node& bar = GetNode().AddChild("BottomBar", Place::BottomStrip(BarHeight));
    PanelStyle paper = Theme::Tray();
    paper.inner = 0;
    AddPanel(bar, Place::Fill(-20, -80, -20, 0), paper);  // The panel's lower corners lie outside the screen.
    _buttons = bar.AddChild("Buttons", Place::Center({}, ButtonSize * Vec2(ButtonsCount, 1)));
    _activePanel = AddPanel(*_buttons, Place::Center({}, {ButtonSize.x - 10, 140}),
                            {.top = Color::Hex(0xfce6b0), .bottom = Color::Hex(0xfdd583), .radius = 36})
                       .GetNode();

    AddPage<GalleryMenuPage>("Gallery", "books");
    AddPage<EventsMenuPage>("Events", "party");
    AddPage<StoriesMenuPage>("Stories", "map");
    AddShopButton();
    _activePanel->SetPosition(_pageButtons[_active].Button->Position());
    Animate(_pageButtons[_active], true);
    _pageButtons[_active].Page->Show(0);
}

void MenuPopUp::AddPlayButton() {
    Node& play = AddPanel(GetNode(), Place::At({0.5f, 0}, {0, BarHeight + 56}, {640, 152}),
                          Theme::Button(Theme::Green))
                     .GetNode();
    AddText(play, "Play", Place::Fill(0, 6, 0, 0), Theme::OnCandy(Theme::Huge));
    play.Add<ScaleButton>([this] { OnPlayButtonClicked.Raise(); });
}

template <class TPage>
void MenuPopUp::AddPage(std::string_view title, std::string_view icon) {
    const size_t index = _pageButtons.size();
    _pageButtons.push_back(AddPageButton(title, icon, [this, index] { Open(index); }));
    _pageButtons.back().Page = _pages->AddChild(title, Place::Fill(), false).Add<TPage>();
}

MenuPopUp::PageButton MenuPopUp::AddPageButton(std::string_view title, std::string_view icon,
                                               std::function<void()> clicked) {
    const float place = float(_buttons->ChildCount()) - 1;  // The highlight is the first child.
    const float x = (place - (ButtonsCount - 1) / 2) * ButtonSize.x;
    Node& button = _buttons->AddChild(title, Place::Center({x, 0}, ButtonSize));
    button.Add<Panel>(PanelStyle{.top = Clear, .bottom = Clear});  // The whole button answers taps.
    button.Add<ScaleButton>(std::move(clicked));
    Node& picture = AddPicture(button, icon, {0, 24}, Vec2(104)).GetNode();
    TextStyle style = Theme::Text(Theme::Small);
    style.wrap = false;
    Node& text = AddText(button, title, Place::Center({0, -50}, {ButtonSize.x - 30, 50}), style).GetNode();
    return {{}, button, picture, text};
}

void MenuPopUp::AddShopButton() {
    const bool isOpen = !content::IsNewcomer(content::Catalogue());
    const PageButton shop = AddPageButton("Shop", "shop", [isOpen] {
        if (isOpen) return economy::OpenShop();
        if (auto* hints = UniversalHints()) hints->ShowBigHint("Finish your first book to open the shop");
    });
    if (isOpen) return;
    shop.Icon->SetAlpha(0.5f);
    Node& soon =
        AddPanel(*shop.Button, Place::Center({44, 62}, {118, 50}), Theme::Badge(Theme::Coral)).GetNode();
    AddText(soon, "Soon", Place::Fill(6, 2, 6, 0), Theme::OnCandy(Theme::Tiny));
}

void MenuPopUp::Open(size_t page) {
    if (page == _active) return;
    const int side = page > _active ? 1 : -1;
    const PageButton& before = _pageButtons[std::exchange(_active, page)];
    const PageButton& next = _pageButtons[page];
    Animate(next, true);
    next.Page->Show(side);
    before.Page->Hide(-side);
    Animate(before, false);
    KillTweens(_activePanel.Get());
    MoveTo(_activePanel, next.Button->Position(), 0.5f).Play();
}

void MenuPopUp::Animate(const PageButton& button, bool isActive) {
    constexpr float RestY = 24;
    const float height = button.Icon->Size().y;
    for (const Ref<Node>& part : {button.Icon, button.Text}) {
        KillTweens(part.Get());
        ScaleTo(part, isActive ? ActiveScale : 1, ActivateDuration)
            .SetDelay(isActive ? 0 : DeactivateDelay)
            .Play();
    }
    MoveTo(button.Icon, {0, isActive ? height / 2 : RestY}, ActivateDuration)
        .SetDelay(isActive ? 0 : DeactivateDelay)
        .Play();
}

}  // namespace menu
