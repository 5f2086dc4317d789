#pragma once

#include <optional>

#include "book/stickers_palette.h"

namespace book {

class CameraEngine;
class StickersMap;

/// Lets one finger at a time drag a sticker from the palette to its place in the picture. A sticker that is
/// let go anywhere else returns.
class StickerBookInputHandler : public engine::Component {
  public:
    void Initialize(StickersPalette& palette, StickersMap& map);

    engine::Signal<> OnPick, OnDrop;
    /// Whether the player holds a sticker.
    bool IsActive() const { return _pointer.has_value(); }

  protected:
    void OnFrame() override { Follow(); }
    void OnDisabled() override { Drop(true); }

  private:
    void Pick(StickerBookPaletteSticker& cell, const engine::Pointer& pointer);
    /// The sticker floats above the finger.
    void Follow();
    void Drop(bool isCancelled);
    bool TryPaste();
    void Return();

    engine::Ref<StickersMap> _map;
    engine::Ref<StickerBookPaletteSticker> _picked;
    engine::Ref<engine::Node> _hand;
    PaletteStickerInfo _info;
    engine::Vec2 _cellPlace{0}, _cellScale{1};
    float _way = 0;  ///< 0 at the cell, 1 at the finger.
    std::optional<int> _pointer;
};

/// Moves the map with one finger, zooms it with two or with the mouse's wheel. Fingers that began on the
/// interface don't count.
class StickerBookMapInputHandler : public engine::Component {
  public:
    StickerBookMapInputHandler(CameraEngine& camera, const StickerBookInputHandler& pasting)
        : _camera(camera), _pasting(pasting) {}
    /// Not raised while the whole picture is seen, which can't be moved.
    engine::Signal<> OnMove;

  protected:
    void OnFrame() override;

  private:
    CameraEngine& _camera;
    const StickerBookInputHandler& _pasting;
};

}  // namespace book
