/*
 * Puts a pop-up together from a dimmed screen, a paper sheet, an optional title ribbon and a close
 * button, then adds elements to that sheet. Window has to run first: it stores the sheet that the
 * other builders reach through Sheet(). Row turns descriptions such as those from GemsButton and
 * AdButton into buttons by way of Button. Dismantle destroys the children, after which Window must
 * run again.
 */
#include "ui/window_pop_up.h"

#include <algorithm>

#include "ui/ads.h"
#include "ui/safe_frame.h"

namespace ui {

namespace Place = engine::Place;

namespace {

// Wrapping is off, so a title stays on one line of the ribbon.
engine::TextStyle TitleStyle(const Theme::Candy& ribbon) {
    engine::TextStyle style = Theme::OnCandy(76, ribbon);
    style.wrap = false;
    return style;
}

}  // namespace

RowButton GemsButton(int price, std::function<void()> clicked) {
    return {Theme::Green, std::to_string(price), std::move(clicked), "hard_curr"};
}

RowButton AdButton(std::function<void()> clicked, std::string text) {
    return {Theme::Blue, std::move(text), std::move(clicked), "video", true};
}

Node& WindowPopUp::Window(std::string_view title, const Theme::Candy& candy, Vec2 size) {
    AddShade(GetNode());
    auto& frame = SafeFrame::Create(GetNode());
    Node& sheet = AddPanel(frame.GetNode(), Place::Center({0, 10}, size), Theme::Window()).GetNode();
    _sheet = sheet;
    constexpr float RibbonAbove = 74;
    // The ribbon is 148 high and centred on the sheet's upper edge, so half of it, 74, stands out
    // above and must be held in the frame too.
    frame.Hold(sheet, -size.y / 2, size.y / 2 + (title.empty() ? 0 : RibbonAbove));
    if (!title.empty()) {
        Node& ribbon =
            AddPanel(sheet, Place::Center({0, size.y / 2}, {size.x - 200, 148}), Theme::Ribbon(candy))
                .GetNode();
        _title = AddText(ribbon, title, Place::Fill(36, 10, 36, 0), TitleStyle(candy));
    }
    Vec2 corner = size / 2.0f - Vec2(32, 20);
    _close =
        AddIconButton(sheet, Place::Center(corner, {104, 104}), Theme::Coral, "cross", [this] { Close(); });
    AnimateWindow(sheet);
    return sheet;
}

void WindowPopUp::Dismantle() {
    popUpAnimatorHide.Clear();
    popUpAnimatorShow.Clear();
    GetNode().DestroyChildren();
}

// Needs a Window that was given a title: only then is there a label, whose parent node is the
// ribbon's panel.
void WindowPopUp::SetTitle(std::string_view title, const Theme::Candy& candy) {
    SetTitle(title);
    _title->SetStyle(TitleStyle(candy));
    _title->GetNode().Parent()->Get<engine::Panel>()->SetStyle(Theme::Ribbon(candy));
}

void WindowPopUp::RemoveCloseButton() {
    if (_close) _close->GetNode().Destroy();
}

engine::Picture& WindowPopUp::Picture(std::string_view sprite, Vec2 position, float size, const Idle& idle) {
    // Pictures on paper are stickers, as far as the art has them.
    std::string sticker = std::string(sprite) + "_sticker";
    // The choice is a string_view, possibly into the local string, which therefore has to live
    // until the picture is made.
    auto& picture =
        AddPicture(Sheet(), engine::Sprites::Has(sticker) ? sticker : sprite, position, Vec2(size));
    picture.SetCatchesInput(false);
    if (idle) picture.GetNode().Add<IdleMotion>(idle);
    return picture;
}

engine::Label& WindowPopUp::Text(std::string_view text, Vec2 position, float size, Vec2 room) {
    return AddText(Sheet(), text, Place::Center(position, room), Theme::Text(size));
}

Countdown& WindowPopUp::CountdownLabel(Vec2 position, float size, Countdown::Format format) {
    auto& label = Text("", position, size);
    return label.GetNode().Add<Countdown>(label, std::move(format));
}

ProgressBar& WindowPopUp::Bar(Vec2 position, Vec2 size) {
    return AddProgressBar(Sheet(), Place::Center(position, size), Theme::Green, size.y * 0.62f);
}

Node& WindowPopUp::Card(Vec2 position, Vec2 size) {
    return AddPanel(Sheet(), Place::Center(position, size), Theme::Card()).GetNode();
}

Node& WindowPopUp::List(Vec2 position, Vec2 size) {
    return AddList(Sheet(), Place::Center(position, size)).Content();
}

// A rewarded button takes only the text and the callback; the candy and icon of the description
// are not used.
ScaleButton& WindowPopUp::Button(const RowButton& button, Vec2 position, Vec2 size) {
    if (button.isRewarded)
        return AddRewardedButton(Sheet(), Place::Center(position, size), button.text, button.clicked);
    return AddButton(Sheet(), Place::Center(position, size), button.candy, button.text, button.clicked,
                     button.icon);
}

std::vector<engine::Ref<ScaleButton>> WindowPopUp::Row(float y, std::initializer_list<RowButton> buttons) {
    constexpr float Gap = 40;
    // One Gap is added because each button's share includes one. On a 900 wide sheet room is 820:
    // two buttons would get 370 and are capped at 360, three get about 233 and fill 780 with their
    // gaps.
    float room = Sheet().Size().x - 120 + Gap;
    float width = std::min(buttons.size() == 1 ? 440.0f : 360.0f, room / float(buttons.size()) - Gap);
    // The middle of the first button: two of 360 stand at -200 and 200, a single one at 0.
    float x = -(width + Gap) * float(buttons.size() - 1) / 2;
    std::vector<engine::Ref<ScaleButton>> made;
    for (const auto& button : buttons) {
        made.push_back(Button(button, {x, y}, {width, 138}));
        x += width + Gap;
    }
    return made;
}

}  // namespace ui
