#pragma once

#include "engine/visuals.h"

namespace content {
struct StickerBookStickerInfo;
}

namespace book {

/// The order of effects in front of all stickers.
constexpr int AboveStickers = 2000;

/// One place of a book's picture: an outline with a number, or the sticker itself.
class StickerBookMapSticker : public engine::Component {
  public:
    static StickerBookMapSticker& Create(engine::Node& map, const content::StickerBookStickerInfo& info,
                                         int index, bool isPasted);

    int Index() const { return _index; }
    /// True once the sticker lies on the paper.
    bool IsPasted() const { return _mainSprite->GetNode().IsActiveSelf(); }
    void SetIsPasted(bool isPasted);
    /// Shows the sticker with a small celebration.
    void ShowMainSticker();
    /// Lets the sticker hop a little, as if it were alive.
    void Hop();
    engine::Picture& MainSprite() const { return *_mainSprite; }
    /// Its place in the picture, upright.
    engine::Box Bounds() const;

  private:
    engine::Ref<engine::Picture> _mainSprite;
    engine::Ref<engine::Node> _empty;
    int _index = 0;
};

}  // namespace book
