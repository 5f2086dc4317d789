#include "board/onboarding.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <utility>

namespace board {

std::vector<ActiveStickerInfo> OnboardingSpawnOrderConfig::GetInfos(const std::string& stickerBookId,
                                                                    int openedStickersCount,
                                                                    int stickersCount) const {
    std::vector<ActiveStickerInfo> infos;
    for (const auto& sticker : Stickers) {
        const int index = openedStickersCount + sticker.StickerIndex;
        if (index >= stickersCount) continue;
        infos.push_back({.EmitterId = stickerBookId,
                         .StickerIndex = index,
                         .StageIndex = sticker.StageIndex,
                         .UniqueSavesJson = ""});
    }
    return infos;
}

int OnboardingConfig::GetStickerIndexOffset() const {
    return PastedStickersCountAtStart +
           (IsStartFromStickerBookABEnabled ? StartFromStickerBookABOpenedStickersCount : 0);
}

std::vector<int> OnboardingConfig::GetHardTutorStickerIndexes() const {
    std::vector<int> indexes = HardTutorStickerIndexes;
    for (int& index : indexes) index += GetStickerIndexOffset();
    return indexes;
}

std::vector<TargetWorldSizeByIndex> OnboardingConfig::GetOverrideSizes() const {
    std::vector<TargetWorldSizeByIndex> sizes = OverrideSizes;
    for (auto& size : sizes) size.Index += GetStickerIndexOffset();
    return sizes;
}

std::vector<ActiveStickerInfo> GetMissingStickers(
    const std::vector<ActiveStickerInfo>& configured,
    const std::function<int(const std::string&, int)>& getOwnedCount) {
    std::vector<ActiveStickerInfo> added;
    std::map<std::pair<std::string, int>, int64_t> missing;
    for (const ActiveStickerInfo& info : configured) {
        auto [units, isNew] = missing.try_emplace({info.EmitterId, info.StickerIndex});
        if (isNew) units->second = -int64_t(getOwnedCount(info.EmitterId, info.StickerIndex));
        const int stage = std::clamp(info.StageIndex, 0, 30);
        units->second += int64_t(1) << stage;
        while (units->second > 0) {
            ActiveStickerInfo next = info;
            next.StageIndex = stage;
            while (int64_t(1) << next.StageIndex > units->second) --next.StageIndex;
            units->second -= int64_t(1) << next.StageIndex;
            added.push_back(std::move(next));
        }
    }
    return added;
}

}  // namespace board
