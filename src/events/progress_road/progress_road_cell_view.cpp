/*
 * Builds and animates one book cell of the road: a white and a coloured preview lie on top of each
 * other, and their alpha decides which one shows. UpdateViewFast puts in the data without motion;
 * the two Show methods play a change and end in the same states that ApplyState sets. All motion
 * runs through Play and the one animation handle, so each entry point kills the running animation
 * before it touches the nodes.
 */
#include <algorithm>

#include "events/progress_road/progress_road_view.h"
#include "ui/idle.h"
#include "ui/preview_fetcher.h"

namespace events {

using namespace engine;
using ui::IconFetcher;
namespace Theme = ui::Theme;

namespace {

// A finished book stands 10 higher than an open one; a cell that appears starts 150 below its
// resting height.
constexpr float CompleteY = 10, IncompleteY = 0, CreationOffset = 150;

PanelStyle Frame() {
    return {.top = White, .bottom = White, .radius = 34, .edge = 8, .edgeColor = Theme::EdgeShade};
}

/// Below the picture it hangs in a bow; long names are smaller and flatter.
void SetName(Label& label, const std::string& name) {
    constexpr float Largest = 44, ReferenceLetters = 10, RadiansByLetter = 0.0756f;
    label.SetText(name);
    // Up to ten letters keep the full size of 44; twenty letters give a ratio of 0.5 and size 22.
    // The lower bound of 1 keeps an empty name from dividing by zero.
    const float ratio = std::min(1.0f, ReferenceLetters / float(std::max(label.LetterCount(), 1)));
    TextStyle style = Theme::Text(ratio * Largest);
    style.wrap = false;
    style.outline = style.size * 0.36f;
    style.outlineColor = White;
    // The size holds the ratio too, so it cancels out: 44 * 0.55 / 0.0756 gives a radius of about
    // 320 for each length.
    style.arcRadius = -style.size * 0.55f / (ratio * RadiansByLetter);
    label.SetStyle(style);
}

}  // namespace

ProgressRoadCellView& ProgressRoadCellView::Build(Node& parent) {
    Node& node = parent.AddChild("Cell", Place::Center({0, 0}, Size));
    auto& cell = node.Add<ProgressRoadCellView>();
    auto& glow = ui::AddPicture(node, "glow", {0, 0}, Size * 1.7f);
    glow.SetColor(Color::Hex(0xffd35c));
    glow.SetCatchesInput(false);
    glow.GetNode().Add<ui::IdleMotion>(ui::Breathe());
    cell._glow = glow.GetNode();

    // A child of the glow node, so UpdateViewFast switches both with one call.
    ui::AddPanel(glow.GetNode(), Place::Center({0, 0}, Size + 22.0f),
                 {.top = Theme::Yellow.light, .bottom = Theme::Yellow.deep, .radius = 44})
        .SetCatchesInput(false);

    Node& content = node.AddChild("Content", Place::Fill());
    cell._content = content;
    // Both groups fill the same content node, which lets them cross-fade and move as one. The
    // inset of 8 leaves the frame's edge free.
    auto addGroup = [&](IconFetcher::Kind kind, Ref<IconFetcher>& fetcher) -> Node& {
        Node& group = content.AddChild("Picture", Place::Fill());
        group.Add<Panel>(Frame()).SetCatchesInput(false);
        fetcher = ui::AddBookPicture(group, Place::Fill(8, 8, 8, 8), kind, 28);
        return group;
    };
    cell._incompleteView = addGroup(IconFetcher::Kind::StickerBookWhitePreview, cell._whitePreview);
    cell._completeView = addGroup(IconFetcher::Kind::StickerBookColorPreview, cell._colorPreview);
    cell._label = ui::AddText(content, "", Place::Center({0, 14 - Size.y / 2}, {Size.x + 90, 90}));
    cell._check =
        ui::AddPanel(content, Place::Center(Size / 2.0f - Vec2(14, 8), {76, 76}), Theme::Badge(Theme::Green))
            .GetNode();
    ui::AddPicture(*cell._check, "check", {0, 2}, {48, 48});
    return cell;
}

void ProgressRoadCellView::OnDisabled() {
    _animation.Kill();
}

void ProgressRoadCellView::UpdateViewFast(const ProgressRoadCellData& data, bool isCompleted, bool isNext) {
    // The kill comes first: the handler from Play applies the end state of the old animation and
    // would otherwise overwrite the state set below.
    _animation.Kill();
    // Cells are updated often with the same book; name and pictures are only renewed when the
    // preview id differs.
    if (_previewId != data.PreviewId) {
        _previewId = data.PreviewId;
        SetName(*_label, data.LevelName);
        _whitePreview->FetchIcon(_previewId);
        _colorPreview->FetchIcon(_previewId);
    }
    _glow->SetActive(isNext);
    ApplyState(isCompleted);
}

void ProgressRoadCellView::ApplyState(bool isCompleted) {
    _content->SetAnchoredPosition({0, isCompleted ? CompleteY : IncompleteY});
    _completeView->SetAlpha(isCompleted ? 1 : 0);
    _incompleteView->SetAlpha(isCompleted ? 0 : 1);
    _check->SetActive(isCompleted);
}

void ProgressRoadCellView::ShowCompleteAnimation() {
    _animation.Kill();
    ApplyState(false);
    // ApplyState(false) has just hidden the check, but it should be there from the start of the
    // animation.
    _check->SetActive(true);
    Sequence steps;
    steps
        .Append(
            std::move(AnchoredMoveTo(_content, {0, CompleteY}, AnimationDuration).SetEase(EaseKind::OutBack)))
        .Join(std::move(FadeTo(_incompleteView, 0, AnimationDuration).SetEase(EaseKind::InQuad)))
        .Join(std::move(FadeTo(_completeView, 1, AnimationDuration).SetEase(EaseKind::OutQuad)))
        .Join(PunchScale(_content, Vec2(0.12f), AnimationDuration * 0.6f, 3));
    Play(std::move(steps), true);
}

void ProgressRoadCellView::ShowCreationAnimation(bool isCompleted) {
    _animation.Kill();
    ApplyState(isCompleted);
    const float y = isCompleted ? CompleteY : IncompleteY;
    // ApplyState has already hidden the other picture, so only this one needs to fade in. A
    // finished book rises from -140 to 10, an open one from -150 to 0.
    const Ref<Node> shown = isCompleted ? _completeView : _incompleteView;
    shown->SetAlpha(0);
    _content->SetAnchoredPosition({0, y - CreationOffset});
    Sequence steps;
    steps.Append(std::move(AnchoredMoveTo(_content, {0, y}, AnimationDuration).SetEase(EaseKind::OutBack)))
        .Join(std::move(FadeTo(shown, 1, AnimationDuration).SetEase(EaseKind::OutQuad)));
    Play(std::move(steps), isCompleted);
}

// The flag is the state to end in. If the steps are killed halfway, the handler resets the punched
// scale and sets position, alphas and check to that state, so no cell stays half faded.
void ProgressRoadCellView::Play(Sequence steps, bool isCompleted) {
    _animation = steps.SetUnscaled()
                     .Link(GetNode(), true)
                     .OnKill([this, isCompleted] {
                         _content->SetScale(1);
                         ApplyState(isCompleted);
                     })
                     .Play();
}

}  // namespace events
