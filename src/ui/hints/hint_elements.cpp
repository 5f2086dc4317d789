/*
 * Provides the outlined text style and two elements that are built once and can be played again
 * and again. Build creates the nodes with empty contents; Show and Animation fill them, put the
 * node into its starting state and run a sequence. The given callback is called when that sequence
 * completes, which is how an owner learns that the element is free again.
 */
#include "ui/hints/hint_elements.h"

#include "engine/tween.h"
#include "engine/view.h"

namespace ui {

using engine::EaseKind;
using engine::PivotTo;
namespace Place = engine::Place;

engine::TextStyle HintText(float size) {
    engine::TextStyle style = Theme::OnCandy(size);
    // The outline grows with the letters: 5.4 at a size of 54.
    style.outline = size * 0.1f;
    style.outlineColor = Theme::Ink;
    return style;
}

HintNotificationPanel& HintNotificationPanel::Build(Node& parent) {
    // The moving node includes the margin above the paper, so that nothing shows while it waits outside.
    Node& node = parent.AddChild("Notification", Place::At({0.5f, 1}, {}, {920, 232}));
    auto& panel = node.Add<HintNotificationPanel>();
    Node& paper = AddPanel(node, Place::Fill(0, 20, 0, 32), Theme::Card()).GetNode();
    AddPicture(paper, "bell", {-370, 4}, {110, 110});
    panel._messageText = AddText(paper, "", Place::Fill(170, 16, 40, 16), Theme::Text(Theme::Body));
    return panel;
}

void HintNotificationPanel::Show(std::string_view message, std::function<void()> callback) {
    _messageText->SetText(message);
    Node& node = GetNode();
    float notch = engine::View::WorldToScreen(engine::View::World().max).y - engine::View::SafeArea().max.y;
    node.SetAnchoredPosition({0, -notch});
    // The banner moves by its pivot while its position stays at the lower end of the notch. Pivot
    // 0 puts the bottom edge on that point, which suffices without a notch. With a notch of 80 the
    // banner would still show there, so pivot -1 lifts it by another 232, its own height, to 152
    // above the screen's edge.
    Vec2 hidden{0.5f, notch > 0 ? -1 : 0};
    node.SetPivot(hidden);
    engine::Sequence()
        .Append(std::move(PivotTo(node, {0.5f, 1}, _moveDuration).SetEase(EaseKind::OutSine)))
        .AppendInterval(_delayBeforeHide)
        .Append(std::move(PivotTo(node, hidden, _moveDuration).SetEase(EaseKind::OutSine)))
        .SetUnscaled()
        .OnComplete(std::move(callback))
        .Play();
}

HintIconWithTextContainer& HintIconWithTextContainer::Build(Node& parent) {
    Node& node = parent.AddChild("IconWithText", Place::Center({}, {320, 120}));
    auto& container = node.Add<HintIconWithTextContainer>();
    container._image = AddPicture(node, engine::Sprite(), {-60, 0}, {110, 110});
    engine::TextStyle style = HintText(Theme::Title);
    style.align = engine::Align::Left;
    container._text = AddText(node, "", Place::Center({110, 0}, {200, 120}), style);
    return container;
}

void HintIconWithTextContainer::Animation(std::string_view text, engine::Sprite sprite,
                                          Vec2 startWorldPosition, Vec2 endWorldPosition,
                                          std::function<void()> onComplete) {
    _text->SetText(text);
    _image->SetSprite(std::move(sprite));
    Node& node = GetNode();
    // The previous run left the node at its end position, full size and invisible, so place, scale
    // and alpha are all set anew.
    node.SetWorldPosition(startWorldPosition);
    node.SetScale(_startScale);
    node.SetAlpha(1);
    // Movement and fade both take 0.8 seconds. Unlike the banner, this sequence is not switched to
    // unscaled time.
    engine::Sequence()
        .Append(std::move(engine::ScaleTo(node, _endScale, _scaleDuration).SetEase(EaseKind::OutBack)))
        .AppendInterval(_interval)
        .Join(
            std::move(engine::MoveWorldTo(node, endWorldPosition, _moveDuration).SetEase(EaseKind::OutQuad)))
        .Join(std::move(engine::FadeTo(node, 0, _fadeDuration).SetEase(EaseKind::InQuad)))
        .OnComplete(std::move(onComplete))
        .Play();
}

}  // namespace ui
