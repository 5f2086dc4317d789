#pragma once

#include <functional>
#include <string>
#include <vector>

#include "board/board_save.h"
#include "frame/record.h"

namespace board {

struct OnboardingStickerSpawnInfo {
    int StickerIndex = 0;  ///< Counted from the first sticker that the player has not collected yet.
    int StageIndex = 0;
    RECORD(StickerIndex, StageIndex)
    USABLE(IsCount(StickerIndex), IsCount(StageIndex))
};

struct OnboardingSpawnOrderConfig {
    std::vector<OnboardingStickerSpawnInfo> Stickers;
    RECORD(Stickers)

    /// As entries of a board, for a book with so many stickers of which so many are collected. What lies
    /// beyond its end is left out.
    std::vector<ActiveStickerInfo> GetInfos(const std::string& stickerBookId, int openedStickersCount,
                                            int stickersCount) const;
};

struct TargetWorldSizeByIndex {
    int Index = 0;
    float TargetWorldSizeMultiplier = 1;
    RECORD(Index, TargetWorldSizeMultiplier)
    USABLE(Within(TargetWorldSizeMultiplier, 0.1f, 10.0f))
};

/// What a new player finds: the stickers of the first board and those the tutorial teaches.
struct OnboardingConfig {
    static constexpr char ConfigKey[] = "OnboardingConfig";

    OnboardingSpawnOrderConfig FirstFirstLevelConfig;  ///< The very first board, unless it is empty.
    OnboardingSpawnOrderConfig FirstLevelConfig;       ///< What the tutorial tops the board up to.
    std::vector<int> HardTutorStickerIndexes;          ///< None: no hints at all.
    int PastedStickersCountAtStart = 0;
    int SpawnAdditionalStickersCount = 10;
    bool IsStartFromStickerBookABEnabled = false;
    int StartFromStickerBookABOpenedStickersCount = 3;
    bool GoToMenuAfterFirstStickerBookComplete = false;
    int AutoSpawnCountOnLevel2 = 15;
    float DelayBetweenAutoSpawn = 0.05f;
    std::vector<TargetWorldSizeByIndex> OverrideSizes;
    RECORD(FirstFirstLevelConfig, FirstLevelConfig, HardTutorStickerIndexes, PastedStickersCountAtStart,
           SpawnAdditionalStickersCount, IsStartFromStickerBookABEnabled,
           StartFromStickerBookABOpenedStickersCount, GoToMenuAfterFirstStickerBookComplete,
           AutoSpawnCountOnLevel2, DelayBetweenAutoSpawn, OverrideSizes)
    USABLE(IsCount(PastedStickersCountAtStart), IsCount(SpawnAdditionalStickersCount),
           IsCount(StartFromStickerBookABOpenedStickersCount), IsCount(AutoSpawnCountOnLevel2),
           Within(DelayBetweenAutoSpawn, 0, 60))

    const OnboardingSpawnOrderConfig& FirstBoard() const {
        return FirstFirstLevelConfig.Stickers.empty() ? FirstLevelConfig : FirstFirstLevelConfig;
    }
    /// So many stickers of the first book are collected before the first game.
    int GetStickerIndexOffset() const;
    // Indexes in the book, the offset included.
    std::vector<int> GetHardTutorStickerIndexes() const;
    std::vector<TargetWorldSizeByIndex> GetOverrideSizes() const;
};

/// What has to be added so that the board holds at least the configured stickers, counted in first-stage
/// units. The owned ones are asked for once; a sticker that cannot be made is therefore tried once, too.
std::vector<ActiveStickerInfo> GetMissingStickers(
    const std::vector<ActiveStickerInfo>& configured,
    const std::function<int(const std::string& stickerBookId, int stickerIndex)>& getOwnedCount);

}  // namespace board
