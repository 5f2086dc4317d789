#pragma once

#include <functional>
#include <string>

namespace core {

/// What a visit to a sticker book offers.
struct StickerBookConfigurationFlags {
    bool AddHardBySticker = false;  ///< A gem for every pasted sticker instead of rewards at the end.
    bool IsHintAvailable = false;
    bool IsAutoPasteAvailable = false;
    bool IsAutoPasteAnimationOn = false;  ///< Set by the book itself.
    bool ShowBackIfNotHavePastedStickers = false;
    bool UseCoolFinishAnimation = false;
    bool IsAdaptiveSize = false;
    bool DeactivateCorePopUpOnStart = false;
    bool IsMaxSizeOnStart = false;

    /// For the books of events.
    static StickerBookConfigurationFlags EventConfiguration(bool isAdaptiveSize);
};

/// What the caller of a sticker book wants from the visit. The book only calls back: the caller decides where
/// the game goes next. Callbacks may be missing.
struct StickerBookStatePayload {
    std::string StickerBookId;
    std::function<void()> OnBackButtonClickedCallback, OnAllStickersPastedCallback, OnStickerPasted, OnStart,
        OnFinishAnimationEnd;
    StickerBookConfigurationFlags ConfigurationFlags;
};

}  // namespace core
