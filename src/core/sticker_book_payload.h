#pragma once

#include <functional>
#include <string>

namespace core {

/// The options of a visit to a sticker book.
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

/// The caller's wishes for a visit to a sticker book. The book only calls back; the caller decides where the
/// game goes next. Callbacks may be missing.
struct StickerBookStatePayload {
    std::string StickerBookId;
    std::function<void()> OnBackButtonClickedCallback, OnAllStickersPastedCallback, OnStickerPasted, OnStart,
        OnFinishAnimationEnd;
    StickerBookConfigurationFlags ConfigurationFlags;
};

}  // namespace core
