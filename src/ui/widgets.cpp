/*
 * Builds the elements of a screen as child nodes with engine components on them, and gives buttons
 * and bars their behaviour. A text button is a node with a panel, then the content from
 * FillButton, and last the ScaleButton that listens to the node's touches. ScaleButton and
 * ProgressBar register their tweens under themselves, so that a new movement can end the old one
 * first. Texts and the background give up input, so that fingers reach what lies below them.
 */
#include "ui/widgets.h"

#include <algorithm>
#include <glm/common.hpp>

#include "engine/backdrop.h"
#include "engine/glance.h"
#include "engine/tween.h"
#include "ui/price.h"

namespace ui {

using engine::Label;
using engine::Panel;
using engine::Picture;
namespace Place = engine::Place;

std::function<void()> ScaleButton::PlayClickSound;

ScaleButton::ScaleButton(std::function<void()> clicked) {
    if (clicked) Clicked.SubscribeForever(std::move(clicked));
}

void ScaleButton::OnCreated() {
    // A Touch that is already on the node is used, so that the button shares it with other
    // listeners.
    auto* touch = GetNode().Get<engine::Touch>();
    if (!touch) touch = &GetNode().Add<engine::Touch>();
    Keep(touch->Clicked.Subscribe([this] { Click(); }));
    Keep(touch->Down.Subscribe([this](const engine::Pointer&) {
        _isPressed = true;
        ScaleTo(_scaleValue);
    }));
    Keep(touch->Up.Subscribe([this](const engine::Pointer&) {
        // Once the finger has slid off, Exited has already started the way back, so Up leaves that
        // tween alone.
        if (_isPressed) ScaleTo(1);
    }));
    Keep(touch->Exited.Subscribe([this] {
        _isPressed = false;
        ScaleTo(1);
    }));
}

void ScaleButton::OnDisabled() {
    // A tween cut short would leave the button small, so full size is set directly. The kill comes
    // first so that no tween writes the scale afterwards.
    engine::KillTweens(this);
    GetNode().SetScale(1);
    _isPressed = false;
}

void ScaleButton::Click() {
    if (PlayClickSound && _isClickSoundActive) PlayClickSound();
    Clicked.Raise();
}

void ScaleButton::SetPale(bool isPale) {
    GetNode().SetAlpha(isPale ? 0.55f : 1);
}

void ScaleButton::SetInteractable(bool interactable) {
    GetNode().SetInteractable(interactable);
    SetPale(!interactable);
}

void ScaleButton::ScaleTo(float scale) {
    if (!_isScaleAnimationActive) return;
    // Press and release can follow within the 0.2 seconds of a tween; without the kill, two tweens
    // would write the same scale.
    engine::KillTweens(this);
    engine::ScaleTo(GetNode(), scale, _scaleDuration).SetUnscaled().SetTarget(this).Play();
}

ScaleButton& Priced(ScaleButton& button) {
    button.GetNode().Add<engine::AnswersWhenSeen>();
    return button;
}

Panel& AddPanel(Node& parent, const Placement& placement, const engine::PanelStyle& style) {
    return parent.AddChild("Panel", placement).Add<Panel>(style);
}

Picture& AddPicture(Node& parent, std::string_view sprite, Vec2 position, Vec2 size) {
    return AddPicture(parent, engine::Sprites::Get(sprite), position, size);
}

Picture& AddPicture(Node& parent, engine::Sprite sprite, Vec2 position, Vec2 size) {
    return parent.AddChild("Picture", Place::Center(position, size)).Add<Picture>(std::move(sprite));
}

Label& AddText(Node& parent, std::string_view text, const Placement& placement,
               const engine::TextStyle& style) {
    auto& label = parent.AddChild("Text", placement).Add<Label>(text, style);
    label.SetCatchesInput(false);
    return label;
}

ScaleButton& AddButton(Node& parent, const Placement& placement, const Theme::Candy& candy,
                       std::string_view text, std::function<void()> clicked, std::string_view icon) {
    Node& node = parent.AddChild("Button", placement);
    node.Add<Panel>(Theme::Button(candy));
    FillButton(node, text, icon, candy);
    auto& button = node.Add<ScaleButton>(std::move(clicked));
    // Buttons with one of these two icons go through Priced, which adds AnswersWhenSeen to the
    // node.
    return icon == "hard_curr" || icon == "video" ? Priced(button) : button;
}

void FillButton(Node& node, std::string_view text, std::string_view icon, const Theme::Candy& ground) {
    // The node must have its size by now, as font, icon, gap and room derive from it.
    Vec2 size = node.Rect().Size();
    engine::TextStyle style = Theme::OnCandy(std::min(Theme::Large, size.y * 0.42f), ground);
    style.wrap = false;
    float iconSize = icon.empty() ? 0 : size.y * 0.55f, gap = icon.empty() ? 0 : size.y * 0.1f;
    float room = size.x - iconSize - gap - 48;
    Label& label = AddText(node, text, Place::Center({0, 4}, {room, size.y}), style);
    if (icon.empty()) return;
    float textWidth = std::min(label.PreferredSize().x, room);
    // Centres text and picture as a pair. On a 400 by 100 button with a text 200 wide, the icon is
    // 55 and the gap 10: the text centre moves to 32.5, the picture centre to -105, and the pair
    // spans -132.5 to 132.5.
    label.GetNode().SetAnchoredPosition({(iconSize + gap) / 2, 4});
    AddPicture(node, icon, {-(textWidth + gap) / 2, 4}, Vec2(iconSize));
}

ScaleButton& AddIconButton(Node& parent, const Placement& placement, const Theme::Candy& candy,
                           std::string_view icon, std::function<void()> clicked) {
    Node& node = parent.AddChild("Button", placement);
    node.Add<Panel>(Theme::SquareButton(candy));
    AddPicture(node, icon, {0, 3}, placement.size * 0.62f);
    // A finger needs more room than the eye.
    constexpr float Finger = 100;
    // The clear panel widens only the side that is too short: a 60 by 120 button gets an area of
    // 100 by 120.
    if (std::min(placement.size.x, placement.size.y) < Finger)
        AddPanel(node, Place::Center({}, glm::max(placement.size, Vec2(Finger))),
                 {.top = engine::Clear, .bottom = engine::Clear, .radius = 0});
    return node.Add<ScaleButton>(std::move(clicked));
}

void ProgressBar::SetProgress(float progress, float duration) {
    progress = std::clamp(progress, 0.0f, 1.0f);
    _progress = progress;
    // Also needed for a jump without duration, or a running glide would overwrite the new value.
    engine::KillTweens(this);
    // A bar that is not empty is at least as wide as it is high, so that its ends stay round.
    const Vec2 size = GetNode().Rect().Size();
    // A bar of 300 by 30 shows 0.02 as 0.1, while Progress() still returns 0.02. Zero stays empty,
    // and the inner limits prevent a division by zero and a fill above 1.
    if (progress > 0) progress = std::max(progress, std::min(1.0f, size.y / std::max(size.x, 1.0f)));
    if (duration <= 0) {
        _fill->SetFill(progress);
        return;
    }
    // The closure holds its own reference and tests it at each step, as the panel may go before
    // the glide ends.
    auto fill = _fill;
    engine::Number(_fill->Fill(), progress, duration,
                   [fill](float value) {
                       if (fill) fill->SetFill(value);
                   })
        .SetTarget(this)
        .Link(GetNode())
        .Play();
}

void ProgressBar::SetText(std::string_view text) {
    _label->SetText(text);
}

ProgressBar& AddProgressBar(Node& parent, const Placement& placement, const Theme::Candy& candy,
                            float textSize) {
    Node& node = parent.AddChild("Bar", placement);
    node.Add<Panel>(Theme::BarTrack());
    auto& bar = node.Add<ProgressBar>();
    bar._fill = AddPanel(node, Place::Fill(), Theme::BarFill(candy));
    bar._fill->SetFill(0);
    // Readable on the track as well as on the fill.
    engine::TextStyle style = Theme::OnCandy(textSize);
    style.outline = textSize * 0.1f;
    bar._label = AddText(node, "", Place::Fill(), style);
    return bar;
}

std::string Grouped(int number) {
    std::string text = std::to_string(number);
    // Walks from the end in threes and stops before a minus sign: -123456 gets one comma at index
    // 4 and becomes -123,456, not -,123,456.
    for (size_t i = text.size(); i > 3 && text[i - 4] != '-';) text.insert(i -= 3, 1, ',');
    return text;
}

engine::Scroll& AddList(Node& parent, const Placement& placement, float spacing) {
    auto& list = parent.AddChild("List", placement).Add<engine::Scroll>(engine::Axis::Vertical);
    list.Content().Add<engine::Layout>(
        engine::Layout::Options{.spacing = spacing, .padding = spacing, .fitContent = true});
    return list;
}

Node& AddBackground(Node& parent) {
    Node& node = parent.AddChild("Background", Place::Fill());
    node.SetLayer(engine::Layer::Background);
    auto& mint =
        node.Add<Panel>(engine::PanelStyle{.top = Theme::MintLight, .bottom = Theme::MintDark, .radius = 0});
    mint.SetCatchesInput(false);
    return node;
}

engine::Touch& AddTouchArea(Node& parent, const Placement& placement) {
    Node& node =
        AddPanel(parent, placement, {.top = engine::Clear, .bottom = engine::Clear, .radius = 0}).GetNode();
    return node.Add<engine::Touch>();
}

Node& AddShade(Node& parent) {
    // The negative margins carry the shade 200 units past each edge of the parent.
    Node& node = parent.AddChild("Shade", Place::Fill(-200, -200, -200, -200));
    node.Add<engine::Backdrop>();
    node.Add<Panel>(engine::PanelStyle{.top = Theme::Shade, .bottom = Theme::Shade, .radius = 0});
    node.Add<engine::Touch>();
    return node;
}

}  // namespace ui
