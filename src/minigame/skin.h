#pragma once

#include "content/packs/smart_bundle_loader.h"

namespace minigame {

struct FallStickersSkinConfig {
    static constexpr char BundleAssetName[] = "skin_config.json";
    engine::Color Color{0, 0, 0, 0};  ///< Behind the box; a transparent one keeps the game's own.
    RECORD(Color)
};

/// How one event of the fruit game looks. What a theme leaves out is as in every other.
struct FruitMergeSkinBundle : content::SmartBundle {
    FallStickersSkinConfig SkinConfig;
    engine::Sprite BackgroundPatternSprite;  ///< Over the whole screen, behind the box.
    engine::Sprite BackgroundSprite;         ///< On the event's pop-ups, in place of the book's icon.
    RECORD(SkinConfig, BackgroundPatternSprite, BackgroundSprite)
};

}  // namespace minigame
