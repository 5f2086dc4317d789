/*
 * Asks Source for a sticker book's picture and shows a waiting sign until a usable sprite comes
 * back. AddBookPicture builds the node and fills in the two child references that FetchIcon relies
 * on. SetIcon shows or hides the picture and fits a preview to the frame, which is fitted again
 * when the node is enabled or resized.
 */
#include "ui/preview_fetcher.h"

#include <algorithm>

#include "frame/math_utils.h"
#include "ui/idle.h"

namespace ui {

namespace Place = engine::Place;

std::function<void(IconFetcher::Kind, const std::string&, IconFetcher::Answer)> IconFetcher::Source;

void IconFetcher::FetchIcon(const std::string& stickerBookId) {
    _loadingView->SetActive(true);
    // The icon stays until the new one is there; a preview would show the wrong book meanwhile.
    if (_kind != Kind::StickerBookIcon) SetIcon(nullptr);
    if (!Source) return;
    engine::Ref<IconFetcher> self = this;
    // The answer carries its own number: if request 2 starts before request 1 is answered, the
    // first answer finds _request at 2 and is dropped. An empty sprite is dropped too, and the
    // waiting sign stays.
    Source(_kind, stickerBookId, [self, request = ++_request](engine::Sprite sprite) {
        if (!self || !sprite || request != self->_request) return;
        self->SetIcon(std::move(sprite));
        self->_loadingView->SetActive(false);
    });
}

void IconFetcher::SetIcon(engine::Sprite sprite) {
    _icon->GetNode().SetActive(sprite != nullptr);
    _icon->SetSprite(std::move(sprite));
    TryFitInRectangle();
}

void IconFetcher::TryFitInRectangle() {
    engine::Sprite sprite = _icon ? _icon->GetSprite() : nullptr;
    if (_kind == Kind::StickerBookIcon || !sprite) return;
    _icon->GetNode().SetSize(
        frame::MathUtils::CalculateRectForCoverAnotherRect(GetNode().Rect().Size(), sprite->pixels));
}

IconFetcher& AddBookPicture(Node& parent, const Placement& placement, IconFetcher::Kind kind,
                            float cornerRadius) {
    Node& node = parent.AddChild("BookPicture", placement);
    if (kind != IconFetcher::Kind::StickerBookIcon) node.Add<engine::Mask>(cornerRadius);
    auto& fetcher = node.Add<IconFetcher>(kind);
    Vec2 size = node.Rect().Size();
    fetcher._icon = AddPicture(node, engine::Sprite(), {}, size);
    fetcher._icon->SetCatchesInput(false);
    fetcher._icon->GetNode().SetActive(false);
    // Half the shorter side, at most 120: a 300 by 200 frame gets a sign of 100.
    fetcher._loadingView =
        AddPicture(node, "hourglass", {}, Vec2(std::min({size.x * 0.5f, size.y * 0.5f, 120.0f}))).GetNode();
    fetcher._loadingView->Add<IdleMotion>(Swing(14, 0.6f));
    return fetcher;
}

}  // namespace ui
