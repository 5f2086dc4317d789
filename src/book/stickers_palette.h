#pragma once

#include <functional>
#include <vector>

#include "content/packs/level_data_loader.h"
#include "engine/input.h"
#include "engine/tween.h"
#include "engine/visuals.h"

namespace book {

/// A sticker that waits to be pasted.
struct PaletteStickerInfo {
    engine::Sprite MainAndWhiteLine;
    engine::Vec2 PickedScale{1};  ///< Its true size in the book's picture.
    int Index = 0;
    bool operator==(const PaletteStickerInfo&) const = default;
};

/// A cell of the palette.
class StickerBookPaletteSticker : public engine::Component {
  public:
    static StickerBookPaletteSticker& Create(engine::Node& palette, const engine::Placement& placement);

    void Initialize(const PaletteStickerInfo& info);
    const PaletteStickerInfo& Info() const { return _info; }
    int Index() const { return _info.Index; }
    bool IsShown() const { return GetNode().IsActiveSelf(); }
    engine::Picture& MainSprite() const { return *_mainSprite; }
    engine::Touch& Touch() const { return *_touch; }
    /// The cell is empty while its sticker is in the player's hand or on its way back. Null: the sticker is
    /// in the cell.
    void SetInHand(engine::Ref<engine::Node> hand);

  private:
    PaletteStickerInfo _info;
    engine::Ref<engine::Picture> _mainSprite;
    engine::Ref<engine::Node> _number, _hand;
    engine::Ref<engine::Label> _numberText;
    engine::Ref<engine::Touch> _touch;
};

/// The panel with collected stickers that are not pasted yet. It shows the first few by their numbers.
class StickersPalette : public engine::Component {
  public:
    static StickersPalette& Create(engine::Node& canvas);

    void Initialize(const content::LevelData& levelData, const content::StickerBookRepository& repository);
    void RemoveStickerByIndex(int index);
    /// Includes stickers that are not shown yet.
    std::vector<int> AvailableForPasteStickerIndexes() const;
    bool IsNotHaveStickersForPaste() const { return _infos.empty(); }
    using Cells = std::vector<StickerBookPaletteSticker*>;
    const Cells& PaletteStickers() const { return _cells; }
    StickerBookPaletteSticker* FirstShown() const;

    /// Slides out below the screen.
    void HideAnimated(std::function<void()> onComplete = {});
    void Hide();
    void SetContentVisible(bool isVisible) { _background->SetActive(isVisible); }
    /// The height of the palette's visible part, in canvas units from the bottom of the screen.
    float VisibleHeight() const;

  private:
    void UpdateCells();
    void PunchLastCell();

    engine::Ref<engine::Node> _background;
    Cells _cells;
    std::vector<PaletteStickerInfo> _infos;
    engine::TweenHandle _hideTween;
};

}  // namespace book
