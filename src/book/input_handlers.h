#pragma once

#include <optional>

#include "book/stickers_palette.h"

namespace book {

class CameraEngine;
class StickersMap;

/// Takes stickers out of the palette and pastes them: one finger at a time, and only where they belong. A
/// sticker let go anywhere else returns.
class StickerBookInputHandler : public engine::Component {
  public:
    void Initialize(StickersPalette& palette, StickersMap& map);

    engine::Signal<> OnPick, OnDrop;
    /// Any finger went down anywhere.
    engine::Signal<> OnClick;
    /// A sticker is in the player's hand.
    bool IsActive() const { return _pointer.has_value(); }

  protected:
    void OnFrame() override;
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
    float _way = 0;  ///< From the cell, 0, to the finger, 1.
    std::optional<int> _pointer;
};

/// Moves the map with one finger, zooms it with two or with the mouse's wheel. Fingers that began on the
/// interface don't count.
class StickerBookMapInputHandler : public engine::Component {
  public:
    StickerBookMapInputHandler(CameraEngine& camera, const StickerBookInputHandler& pasting)
        : _camera(camera), _pasting(pasting) {}

  protected:
    void OnFrame() override;

  private:
    CameraEngine& _camera;
    const StickerBookInputHandler& _pasting;
};

}  // namespace book
