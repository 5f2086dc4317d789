#include "menu/menu_page.h"

#include "engine/view.h"
#include "frame/remote_time.h"
#include "menu/page_columns.h"
#include "ui/idle.h"
#include "ui/widgets.h"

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

Node& MenuPagePopUp::AddCards() {
    constexpr float Width = 936, BehindPlayButton = 224, BelowTopBar = 160, Gap = 34;
    auto& columns = PageColumns::Create(GetNode(), {.width = Width, .gap = Gap, .fromTop = BelowTopBar});
    Scroll& scroll = ui::AddList(columns.Sheet(), Place::Fill(), Gap);
    FadeAtTop(scroll);
    Node& list = scroll.Content();
    Node& cards = list.AddChild("Cards", Place::Center({}, {Width, 0}));
    auto& layout =
        cards.Add<Layout>(Layout::Options{.spacing = Gap, .fitContent = true, .columns = columns.Count()});
    columns.CountChanged.SubscribeForever([&columns, &layout] {
        Layout::Options options = layout.GetOptions();
        options.columns = columns.Count();
        layout.SetOptions(options);
    });
    // Room at the end lets the player scroll the last card out from behind the button.
    list.AddChild("Room", Place::Center({}, {Width, BehindPlayButton - 2 * Gap}));
    return cards;
}

namespace {

class TopFade : public Component {
  public:
    explicit TopFade(const Node& content) : _content(content) {}

  protected:
    void OnCreated() override {
        _fade = GetNode().AddChild("TopGradient", Place::TopStrip(60));
        // It would show on the ground beside the cards, which is darker.
        constexpr float BesideCards = 28;
        _fade->SetSize({-2 * BesideCards, _fade->Size().y});
        const Color ground = ui::Theme::MintLight;
        _fade->Add<Panel>(PanelStyle{.top = ground, .bottom = ground.WithAlpha(0), .radius = 0})
            .SetCatchesInput(false);
    }
    // Check every frame, as lists also move without a finger.
    void OnLateFrame() override { _fade->SetActive(_content.AnchoredPosition().y > 1); }

  private:
    const Node& _content;
    Ref<Node> _fade;
};

}  // namespace

void FadeAtTop(Scroll& list) {
    list.GetNode().Add<TopFade>(list.Content());
}

Node& AddEmptyView(Node& parent, std::string_view icon, std::string_view text) {
    Node& view = ui::AddPanel(parent, Place::Center({0, 40}, {800, 560}), ui::Theme::Card()).GetNode();
    ui::AddPicture(view, icon, {0, 90}, Vec2(240)).GetNode().Add<ui::IdleMotion>(ui::Bob());
    ui::AddText(view, text, Place::Center({0, -150}, {680, 170}));
    return view;
}

Node& AddNothingOnView(Node& parent, std::string_view icon, std::string_view text) {
    if (frame::IsTimeTrusted()) return AddEmptyView(parent, icon, text);
    return AddEmptyView(parent, "no_internet", "Connect to the internet to see what is on!");
}

}  // namespace menu
