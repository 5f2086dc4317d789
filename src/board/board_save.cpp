#include "board/board_save.h"

#include <algorithm>

#include "board/sticker.h"

namespace board {

bool ActiveStickerInfo::IsOfNoBook() const {
    return EmitterId == CustomEmitterId;
}

std::vector<ActiveStickerInfo> ActiveStickersSaver::TakeOut(
    const std::function<bool(const ActiveStickerInfo&)>& isWanted) const {
    ActiveStickersSaveData data = GetData();
    auto& stickers = data.ActiveStickerInfos;
    const auto wanted = std::stable_partition(stickers.begin(), stickers.end(), std::not_fn(isWanted));
    const std::vector<ActiveStickerInfo> taken(wanted, stickers.end());
    if (taken.empty()) return taken;
    stickers.erase(wanted, stickers.end());
    SaveData(data);
    return taken;
}

ActiveStickersSaveData ActiveStickersSaver::Describe(const std::vector<Sticker*>& stickers) {
    ActiveStickersSaveData data;
    for (const Sticker* sticker : stickers) {
        if (sticker->StickerBookId().empty()) continue;
        const auto& getUniqueSaves = sticker->Kind().GetUniqueSavesJson;
        data.ActiveStickerInfos.push_back({
            .EmitterId = sticker->StickerBookId(),
            .StickerIndex = sticker->StickerIndex(),
            .StageIndex = sticker->CurrentStageIndex(),
            .TemplateId = sticker->TemplateId(),
            .CustomTransform = frame::CustomTransform::Of(sticker->GetNode()),
            .UniqueSavesJson = getUniqueSaves ? getUniqueSaves(*sticker) : std::nullopt,
        });
    }
    return data;
}

bool ActiveStickersSaver::Validate(ActiveStickersSaveData& data, std::vector<ActiveStickerInfo>& keptAside,
                                   const BoardSaveRules& rules) {
    bool isAnyOutOfBounds = false;
    std::erase_if(data.ActiveStickerInfos, [&](const ActiveStickerInfo& info) {
        if (info.EmitterId.empty()) return true;
        if (!info.IsOfNoBook()) {
            if (rules.IsStickerOpened(info.EmitterId, info.StickerIndex)) return true;
            if (!rules.IsStickerBookDownloaded(info.EmitterId)) {
                keptAside.push_back(info);
                return true;
            }
        }
        const auto& position = info.CustomTransform.WorldPosition;
        isAnyOutOfBounds = isAnyOutOfBounds || rules.IsOutOfBounds({position.X, position.Y});
        return false;
    });
    // No board has room for more. The rest comes back at a later visit, when there is room.
    constexpr size_t MostStickers = 200;
    auto& stickers = data.ActiveStickerInfos;
    if (stickers.size() > MostStickers) {
        const auto rest = stickers.begin() + MostStickers;
        keptAside.insert(keptAside.end(), rest, stickers.end());
        stickers.erase(rest, stickers.end());
    }
    return isAnyOutOfBounds;
}

}  // namespace board
