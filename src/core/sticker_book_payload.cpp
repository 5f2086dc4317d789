#include "core/sticker_book_payload.h"

#include "config/remote_settings.h"
#include "content/catalogue/boosters_config.h"

namespace core {

StickerBookConfigurationFlags StickerBookConfigurationFlags::EventConfiguration(bool isAdaptiveSize) {
    const auto boosters = config::GetConfig<content::BoostersConfig>();
    return {.IsHintAvailable = boosters->IsHintActive,
            .IsAutoPasteAvailable = boosters->IsAutoPasteActive,
            .ShowBackIfNotHavePastedStickers = true,
            .UseCoolFinishAnimation = true,
            .IsAdaptiveSize = isAdaptiveSize};
}

}  // namespace core
