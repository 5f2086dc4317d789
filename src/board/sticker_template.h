#pragma once

#include <string_view>

namespace board {

/// The book id of stickers that come from no book.
inline constexpr std::string_view CustomEmitterId = "custom_emitter";

struct StickerTemplateInfo {
    int StagesCount;
    /// So many first-stage stickers make one that is finished: the last two merge as well.
    int MaxFirstStageStickersCount() const { return 1 << StagesCount; }
};

/// The template id of a sticker, as boards and pools store it, decides how many stages it is counted with.
namespace StickerTemplateIdConventions {

inline constexpr std::string_view DefaultTemplateId = "";
inline constexpr std::string_view PlusOneStageTemplateId = "+OneStage";
inline constexpr std::string_view MinusOneStageTemplateId = "-OneStage";
inline constexpr std::string_view MinusTwoStageTemplateId = "-TwoStage";
inline constexpr std::string_view CollisionStickerTemplateId = "collision";
inline constexpr std::string_view DeliveryTemplateId = "delivery";

inline StickerTemplateInfo GetStickerTemplateInfo(std::string_view templateId) {
    if (templateId == PlusOneStageTemplateId) return {4};
    if (templateId == CollisionStickerTemplateId) return {8};
    return {3};
}

}  // namespace StickerTemplateIdConventions

}  // namespace board
