/*
 * The tray at the bottom with the stickers that were collected but not pasted yet. _infos holds
 * them all in book order, and the three cells show the first ones. Whenever the list changes,
 * UpdateCells brings the cells into line, so stickers move up as others are pasted. Hiding the
 * tray leaves list and cells as they are.
 */
#include "book/stickers_palette.h"

#include <algorithm>

#include "engine/view.h"
#include "ui/widgets.h"

namespace book {

using namespace engine;

// --- A cell ---

StickerBookPaletteSticker& StickerBookPaletteSticker::Create(Node& palette, const Placement& placement) {
    constexpr float NumberSize = 68;
    // Inactive until UpdateCells has a sticker for it.
    Node& node = palette.AddChild("Cell", placement, false);
    // The invisible panel makes the whole cell answer fingers, not only the picture.
    node.Add<Panel>(PanelStyle{.top = Clear, .bottom = Clear});
    auto& cell = node.Add<StickerBookPaletteSticker>();
    cell._touch = node.Add<engine::Touch>();
    cell._mainSprite = node.AddChild("Main", Place::Fill(22, 22, 22, 22)).Add<Picture>(Sprite());
    // A child of the picture, so the number disappears with it while the sticker is in the
    // player's hand.
    cell._number = ui::AddPanel(cell._mainSprite->GetNode(), Place::Center({0, 0}, Vec2(NumberSize)),
                                ui::Theme::Badge(ui::Theme::Coral))
                       .GetNode();
    cell._numberText =
        ui::AddText(*cell._number, "", Place::Fill(4, 4, 4, 0), ui::Theme::OnCandy(ui::Theme::Small));
    return cell;
}

void StickerBookPaletteSticker::Initialize(const PaletteStickerInfo& info) {
    _info = info;
    _mainSprite->SetSprite(info.MainAndWhiteLine);
    // Indexes start at 0, the numbers that the player sees at 1.
    _numberText->SetText(std::to_string(info.Index + 1));
    // The number is in the lower right corner of the picture, whose size depends on the cell.
    const Box picture = _mainSprite->Bounds();
    // Half the badge's size inwards from the corner: with 68 its centre is 34 to the left and 34
    // up.
    _number->SetPosition(Vec2(picture.max.x, picture.min.y) + Vec2(-1, 1) * _number->Rect().Size() / 2.0f);
    SetInHand(nullptr);
}

void StickerBookPaletteSticker::SetInHand(Ref<Node> hand) {
    // The player has caught the sticker on its way back.
    if (_hand) _hand->Destroy();
    _hand = std::move(hand);
    _mainSprite->GetNode().SetActive(!_hand);
}

// --- The palette ---

StickersPalette& StickersPalette::Create(Node& canvas) {
    constexpr int Cells = 3;
    constexpr float Height = 370, Side = 30, Below = 60;
    Node& node = canvas.AddChild("Palette", Place::Fill());
    auto& palette = node.Add<StickersPalette>();
    // Stretched over the canvas's width: the size of -60 leaves 30 free on each side.
    const Placement strip{.anchorMin = {0, 0},
                          .anchorMax = {1, 0},
                          .pivot = {0.5f, 0},
                          .position = {0, Below},
                          .size = {-2 * Side, Height}};
    Node& background = node.AddChild("Background", strip);
    background.Add<Panel>(ui::Theme::Tray());
    palette._background = background;
    for (int i = 0; i < Cells; ++i) {
        // The middle cell spans 1/3 to 2/3 of the tray, less 10 on each side.
        const Placement third{
            .anchorMin = {float(i) / Cells, 0}, .anchorMax = {float(i + 1) / Cells, 1}, .size = {-20, -20}};
        palette._cells.push_back(&StickerBookPaletteSticker::Create(background, third));
    }
    return palette;
}

void StickersPalette::Initialize(const content::LevelData& levelData,
                                 const content::StickerBookRepository& repository) {
    const auto& slots = levelData.StickerBookData.StickerBookStickers;
    // Appends without clearing, so call it only once for a palette.
    for (size_t i = 0; i < slots.size(); ++i)
        if (repository.IsStickerOpened(int(i)) && !repository.IsStickerPasted(int(i)))
            _infos.push_back(
                {slots[i].ColorAndWhiteBorder, {slots[i].WorldScale.X, slots[i].WorldScale.Y}, int(i)});
    UpdateCells();
}

void StickersPalette::RemoveStickerByIndex(int index) {
    // `index` is the sticker's index in the book, not the cell. An unknown one changes nothing in
    // the list.
    if (auto found = std::ranges::find(_infos, index, &PaletteStickerInfo::Index); found != _infos.end())
        _infos.erase(found);
    UpdateCells();
}

void StickersPalette::UpdateCells() {
    for (size_t i = 0; i < _cells.size(); ++i) {
        // A sticker that was just pasted isn't in the player's hand any more.
        if (i >= _infos.size()) _cells[i]->SetInHand(nullptr);
        _cells[i]->GetNode().SetActive(i < _infos.size());
        // Only cells whose sticker changes are set up again, because that also takes the sticker
        // out of the hand. With 4, 7, 9, 12 in the list, removing 7 leaves the first cell alone
        // and gives 9 and 12 to the others.
        if (i < _infos.size() && _cells[i]->Info() != _infos[i]) _cells[i]->Initialize(_infos[i]);
    }
    PunchLastCell();
}

void StickersPalette::PunchLastCell() {
    constexpr float Power = 0.23f, Duration = 0.177f;
    if (_infos.empty()) return;
    // The last cell in use: the third for 12 stickers, the second for 2. An empty list has to
    // return before this, as 0 - 1 would wrap.
    Node& last = _cells[std::min(_infos.size(), _cells.size()) - 1]->GetNode();
    // Finishes a punch still running, so the new one doesn't start from a scale in between.
    CompleteTweens(&last);
    PunchScale(last, Vec2(Power), Duration).Play();
}

std::vector<int> StickersPalette::AvailableForPasteStickerIndexes() const {
    std::vector<int> indexes;
    // Includes the stickers that wait beyond the three cells.
    for (const PaletteStickerInfo& info : _infos) indexes.push_back(info.Index);
    return indexes;
}

StickerBookPaletteSticker* StickersPalette::FirstShown() const {
    auto shown = std::ranges::find_if(_cells, [](auto* cell) { return cell->GetNode().IsActive(); });
    return shown == _cells.end() ? nullptr : *shown;
}

void StickersPalette::HideAnimated(std::function<void()> onComplete) {
    constexpr float Duration = 0.4f;
    // Comes before the place is read: killing a running slide puts the tray back, so the resting
    // place is read and not one on the way.
    _hideTween.Kill();
    if (!_background->IsActive()) {
        if (onComplete) onComplete();
        return;
    }
    const Vec2 place = _background->AnchoredPosition();
    // From 60 above the bottom with a height of 370 it moves down 430, which brings its upper edge
    // exactly to the canvas's bottom.
    const float way = place.y + _background->Rect().Size().y;
    _hideTween = AnchoredMoveTo(*_background, place - Vec2(0, way), Duration)
                     .SetEase(EaseKind::InOutSine)
                     .OnComplete([this, onComplete = std::move(onComplete)] {
                         GetNode().SetActive(false);
                         if (onComplete) onComplete();
                     })
                     .OnKill([this, place] { _background->SetAnchoredPosition(place); })
                     .Play();
}

void StickersPalette::Hide() {
    // Also returns a half-lowered tray to its place, ready to be shown again.
    _hideTween.Kill();
    GetNode().SetActive(false);
}

float StickersPalette::VisibleHeight() const {
    if (!_background->IsActive()) return 0;
    // World units divided by the canvas scale: an upper edge 5 above the view's bottom at a scale
    // of 0.01 gives 500. The value shrinks while the tray slides out.
    return (_background->WorldRect().max.y - View::World().min.y) / View::CanvasScale();
}

}  // namespace book
