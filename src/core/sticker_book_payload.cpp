#include "core/sticker_book_payload.h"

#include "config/remote_settings.h"
#include "economy/boosters_config.h"

namespace core {

StickerBookConfigurationFlags StickerBookConfigurationFlags::EventConfiguration(bool isAdaptiveSize) {
    const auto boosters = config::GetConfig<economy::BoostersConfig>();
    return {.IsHintAvailable = boosters->IsHintActive,
            .IsAutoPasteAvailable = boosters->IsAutoPasteActive,
            .ShowBackIfNotHavePastedStickers = true,
            .UseCoolFinishAnimation = true,
            .IsAdaptiveSize = isAdaptiveSize};
}

}  // namespace core
