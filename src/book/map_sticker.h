#pragma once

#include <functional>
#include <optional>

#include "engine/ease.h"
#include "engine/visuals.h"

namespace content {
struct StickerBookStickerInfo;
}

namespace book {

/// How a sticker comes onto the paper: rolled off its backing from one corner, the part that is still rolled
/// up running from the start to the end value.
struct PasteStickerAnimationConfig {
    float StartShaderValue = 0.6f, EndShaderValue = 0;
    bool DirectionToggle = false;  ///< From the left corner instead of the right one.
    float Duration = 0.45f;
    engine::EaseKind Ease = engine::EaseKind::OutCubic;
};
/// A few, in turn.
const PasteStickerAnimationConfig& NextPasteAnimation();

/// One place of a book's picture: an outline with a number, or the sticker itself.
class StickerBookMapSticker : public engine::Component {
  public:
    static StickerBookMapSticker& Create(engine::Node& map, const content::StickerBookStickerInfo& info,
                                         int index, bool isPasted);

    int Index() const { return _index; }
    bool IsPasted() const { return _isPasted; }
    void SetIsPasted(bool isPasted);
    /// From where it was let go, in the world, or in its place at once.
    void Paste(const PasteStickerAnimationConfig& how, std::optional<engine::Vec2> from);
    /// A little hop, as if it were alive.
    void Hop();
    engine::Picture& MainSprite() const { return *_mainSprite; }
    /// Its place in the picture, upright.
    engine::Box Bounds() const;

  private:
    void Celebrate();
    engine::Ref<engine::Picture> _mainSprite;
    engine::Ref<engine::Node> _empty;
    int _index = 0;
    bool _isPasted = false;
};

}  // namespace book
