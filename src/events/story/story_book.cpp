#include "events/story/story_book.h"

#include "content/catalogue/level_configs_container.h"
#include "engine/tween.h"

namespace events {

using namespace engine;
using frame::Service;
using ui::IconFetcher;
namespace Theme = ui::Theme;

namespace {

constexpr float Rim = 9, Radius = 40, FadeDuration = 0.4f;

}  // namespace

StickerBookPreviewSectionView& StickerBookPreviewSectionView::Create(Node& parent, const Placement& placement,
                                                                     const std::string& stickerBookId,
                                                                     const BookProgress& book,
                                                                     std::function<void()> clicked) {
    auto& section = parent.AddChild("Book", placement).Add<StickerBookPreviewSectionView>();
    section.Build(stickerBookId, book);
    if (content::Catalogue().IsContains(stickerBookId))
        section.GetNode().Add<ui::ScaleButton>(std::move(clicked));
    return section;
}

void StickerBookPreviewSectionView::Build(const std::string& stickerBookId, const BookProgress& book) {
    using enum PreviewSectionType;
    _stickerBookId = stickerBookId;
    Node& node = GetNode();
    Node& glow = ui::AddPanel(node, Place::Fill(-8, -8, -8, -8),
                              {.top = Theme::Yellow.light,
                               .bottom = Theme::Yellow.light,
                               .radius = Radius + 8,
                               .shadow = 36,
                               .shadowOffset = {0, 0},
                               .shadowColor = Theme::Yellow.light})
                     .GetNode();
    PanelStyle card = Theme::Card();
    card.radius = Radius;
    card.rim = Rim;
    ui::AddPanel(node, Place::Fill(), card);
    _preview = node.AddChild("Preview", Place::Fill(Rim, Rim, Rim, Rim));

    const Color frost = Color::Hex(0xcfcad6, 0.78f);
    Node& closed = ui::AddPanel(node, Place::Fill(Rim, Rim, Rim, Rim),
                                {.top = frost, .bottom = frost, .radius = Radius - Rim})
                       .GetNode();
    ui::AddPicture(closed, "lock", {0, 10}, Vec2(150));
    Node& check =
        ui::AddPanel(node, Place::At({1, 1}, {16, 16}, Vec2(84)), Theme::Badge(Theme::Green)).GetNode();
    ui::AddPicture(check, "check", {0, 2}, Vec2(54));
    Node& pill = ui::AddPanel(node, Place::At({0.5f, 0}, {0, -32}, {226, 76}), Theme::Pill()).GetNode();
    auto& progress = ui::AddProgressBar(pill, Place::Fill(7, 9, 7, 7), Theme::Green, Theme::Small);
    if (content::Catalogue().IsContains(stickerBookId)) {
        progress.SetProgress(book.Fraction, 0);
        progress.SetText(book.Text);
    }
    _views = {{glow, Opened}, {pill, Opened}, {closed, Closed}, {check, Completed}};
}

void StickerBookPreviewSectionView::Show(PreviewSectionType type) {
    for (const auto& [view, shownIn] : _views) view->SetAlpha(shownIn == type ? 1 : 0);
}

void StickerBookPreviewSectionView::FetchPreview(IconFetcher::Kind kind) {
    _preview->DestroyChildren();
    ui::AddBookPicture(*_preview, Place::Fill(), kind, Radius - Rim).FetchIcon(_stickerBookId);
}

void StickerBookPreviewSectionView::ShowClosed() {
    FetchPreview(IconFetcher::Kind::StickerBookWhitePreview);
    Show(PreviewSectionType::Closed);
}

void StickerBookPreviewSectionView::ShowCompleted() {
    FetchPreview(IconFetcher::Kind::StickerBookColorPreview);
    Show(PreviewSectionType::Completed);
}

void StickerBookPreviewSectionView::ShowCurrent() {
    FetchPreview(IconFetcher::Kind::StickerBookWhitePreview);
    Show(PreviewSectionType::Opened);
}

void StickerBookPreviewSectionView::ShowOpenAnimation() {
    Show(PreviewSectionType::Closed);
    for (const auto& [view, shownIn] : _views)
        if (shownIn != PreviewSectionType::Completed) {
            const bool isOpened = shownIn == PreviewSectionType::Opened;
            FadeTo(view, isOpened ? 1 : 0, FadeDuration).SetDelay(isOpened ? FadeDuration : 0).Play();
        }
}

}  // namespace events
