#pragma once

#include <string>
#include <vector>

#include "engine/sprite.h"
#include "frame/custom_transform.h"
#include "frame/record.h"

namespace content {

/// One sticker as the board knows it. Its index in the list is also the index of its slot in the book.
struct StickerInitializeData {
    std::string Id;
    float TargetWorldSize = 1;
    std::vector<engine::Sprite> Stages;  ///< First stage first; bound after reading.
    RECORD(Id, TargetWorldSize)
    USABLE(Cut(TargetWorldSize, 0.1f, 10.0f))
};

struct StickersMergeData {
    float GeneralSizePercent = 1;
    std::vector<content::StickerInitializeData> StickersInitializeData;
    RECORD(GeneralSizePercent, StickersInitializeData)
    USABLE(Cut(GeneralSizePercent, 0.1f, 10.0f))
};

/// Where a slot's number stands.
struct StickerCanvasSettings {
    engine::Vec2 CanvasSize{1, 1};
    engine::Vec2 CanvasPosition{0, 0};
    RECORD(CanvasSize, CanvasPosition)
};

/// One slot of the book's picture, or its background. The sprites are bound after reading.
struct StickerBookStickerInfo {
    frame::CustomVector3 WorldPosition, WorldScale, WorldEulerAngles;
    int OrderInLayer = 0;
    engine::Sprite Color;
    engine::Sprite ColorAndWhiteBorder;  ///< The look in the palette.
    engine::Sprite WhiteAndBlackBorder;  ///< The outline of the empty slot.
    content::StickerCanvasSettings StickerCanvasSettings;
    RECORD(WorldPosition, WorldScale, WorldEulerAngles, OrderInLayer, StickerCanvasSettings)
};

struct StickerBookData {
    std::vector<StickerBookStickerInfo> StickerBookStickers;
    std::optional<StickerBookStickerInfo> BackgroundInfo;
    RECORD(StickerBookStickers, BackgroundInfo)
};

/// The content of one book: the stickers that the board produces and the picture into which they are pasted.
struct LevelData {
    std::string LevelName;
    content::StickersMergeData StickersMergeData;
    content::StickerBookData StickerBookData;
    RECORD(LevelName, StickersMergeData, StickerBookData)
};

/// The three pictures of a book that are shown long before its content is needed.
struct PreviewBundleInfo {
    engine::Sprite White, Color, Icon;
};

/// Turns a pack's document and pictures into the records above. Pictures are found by name: a sticker 12 has
/// 12_1, 12_2 and 12c as its stages, 12s as its look in the palette and 12l as its outline; the background is
/// bc and bl.
namespace DataConverter {

/// Binds the pack's sprites; a missing one is logged and stays empty.
LevelData& FillLevelData(LevelData& level, const std::vector<engine::Sprite>& sprites);
/// Applies the book's and the game's size factors. Call it once for each reading.
LevelData& ConfirmSizeMultiplierToLevelData(LevelData& level, float globalStickerSizeMultiplier);
/// Folds all stickers into one, whose stages are the finished pictures: the fruits of the drop game.
LevelData& RefillLevelDataForFallEvent(LevelData& level);
PreviewBundleInfo& FillPreviewBundleInfo(PreviewBundleInfo& preview,
                                         const std::vector<engine::Sprite>& sprites);

}  // namespace DataConverter

}  // namespace content
