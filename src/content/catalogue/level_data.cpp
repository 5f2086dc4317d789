#include "content/catalogue/level_data.h"

#include <algorithm>
#include <unordered_map>

#include "engine/log.h"
#include "engine/utf8.h"

namespace content::DataConverter {

using engine::Utf8::LowerCase;

LevelData& FillLevelData(LevelData& level, const std::vector<engine::Sprite>& sprites) {
    std::unordered_map<std::string, engine::Sprite> byName;
    for (const auto& sprite : sprites) byName[LowerCase(sprite->name)] = sprite;
    auto find = [&byName](const std::string& name) {
        auto found = byName.find(name);
        return found == byName.end() ? nullptr : found->second;
    };

    auto& stickers = level.StickersMergeData.StickersInitializeData;
    auto& slots = level.StickerBookData.StickerBookStickers;
    for (size_t i = 0; i < stickers.size(); ++i) {
        const std::string& id = stickers[i].Id;
        auto first = find(id + "_1"), second = find(id + "_2"), color = find(id + "c");
        auto bordered = find(id + "s"), outline = find(id + "l");
        if (!first || !second || !color || !bordered || !outline)
            engine::log::Error("{} SPRITE NULL: {}", level.LevelName, id);
        stickers[i].Stages = {first, second, color};
        if (i >= slots.size()) continue;
        slots[i].Color = color;
        slots[i].ColorAndWhiteBorder = bordered;
        slots[i].WhiteAndBlackBorder = outline;
    }
    if (auto& background = level.StickerBookData.BackgroundInfo) {
        background->Color = find("bc");
        background->WhiteAndBlackBorder = find("bl");
    }
    return level;
}

LevelData& ConfirmSizeMultiplierToLevelData(LevelData& level, float globalStickerSizeMultiplier) {
    auto& data = level.StickersMergeData;
    for (auto& sticker : data.StickersInitializeData)
        sticker.TargetWorldSize *= globalStickerSizeMultiplier * data.GeneralSizePercent;
    return level;
}

LevelData& RefillLevelDataForFallEvent(LevelData& level) {
    auto& stickers = level.StickersMergeData.StickersInitializeData;
    if (stickers.empty()) return level;
    StickerInitializeData fruit{stickers[0].Id, stickers[0].TargetWorldSize, {}};
    for (const auto& sticker : stickers)
        for (const auto& stage : sticker.Stages)
            if (stage && stage->name.find('c') != std::string::npos) fruit.Stages.push_back(stage);
    stickers = {std::move(fruit)};
    return level;
}

PreviewBundleInfo& FillPreviewBundleInfo(PreviewBundleInfo& preview,
                                         const std::vector<engine::Sprite>& sprites) {
    auto first = [&sprites](std::string_view name) -> engine::Sprite {
        auto found = std::ranges::find_if(sprites, [&](const auto& s) { return LowerCase(s->name) == name; });
        return found == sprites.end() ? nullptr : *found;
    };
    preview = {first("bl"), first("bc"), first("picon")};
    return preview;
}

}  // namespace content::DataConverter
