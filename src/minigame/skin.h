#pragma once

#include "content/packs/smart_bundle_loader.h"

namespace minigame {

/// The colours of an event's theme.
struct FallStickersSkinConfig {
    static constexpr char BundleAssetName[] = "skin_config.json";
    engine::Color Color = engine::Color::Hex(0xa9ded8);        ///< Behind the box.
    engine::Color NumberColor = engine::Color::Hex(0xfa5f50);  ///< Of the pass's level.
    RECORD(Color, NumberColor)
};

/// How one event of the fruit game looks. What a theme leaves out is as in every other.
struct FruitMergeSkinBundle : content::SmartBundle {
    FallStickersSkinConfig SkinConfig;
    engine::Sprite BackgroundPatternSprite;  ///< Behind the box.
    engine::Sprite BackgroundSprite;         ///< Of the event's pop-ups.
    engine::Sprite SectionBgSprite, MiniSectionBgSprite;
    engine::Sprite TutorIcon1, TutorIcon2, TutorIcon3;
    RECORD(SkinConfig, BackgroundPatternSprite, BackgroundSprite, SectionBgSprite, MiniSectionBgSprite,
           TutorIcon1, TutorIcon2, TutorIcon3)
};

}  // namespace minigame
