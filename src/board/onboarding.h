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
    USABLE(AsCount(StickerIndex), AsCount(StageIndex))
};

struct OnboardingSpawnOrderConfig {
    std::vector<OnboardingStickerSpawnInfo> Stickers;
    RECORD(Stickers)

    /// The stickers as entries of a board, for a book with this many stickers of which `openedStickersCount`
    /// are collected. Stickers beyond the book's end are left out.
    std::vector<ActiveStickerInfo> GetInfos(const std::string& stickerBookId, int openedStickersCount,
                                            int stickersCount) const;
};

struct TargetWorldSizeByIndex {
    int Index = 0;
    float TargetWorldSizeMultiplier = 1;
    RECORD(Index, TargetWorldSizeMultiplier)
    USABLE(Cut(TargetWorldSizeMultiplier, 0.1f, 10.0f))
};

/// What a new player finds: the stickers of the first board and those the tutorial teaches.
struct OnboardingConfig {
    static constexpr char ConfigKey[] = "OnboardingConfig";

    OnboardingSpawnOrderConfig
        FirstFirstLevelConfig;                    ///< The very first board; when empty, FirstLevelConfig is.
    OnboardingSpawnOrderConfig FirstLevelConfig;  ///< What the tutorial tops the board up to.
    std::vector<int> HardTutorStickerIndexes;     ///< When empty, there are no hints at all.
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
    USABLE(AsCount(PastedStickersCountAtStart), AsCount(SpawnAdditionalStickersCount),
           AsCount(StartFromStickerBookABOpenedStickersCount), AsCount(AutoSpawnCountOnLevel2),
           Cut(DelayBetweenAutoSpawn, 0, 60))

    const OnboardingSpawnOrderConfig& FirstBoard() const {
        return FirstFirstLevelConfig.Stickers.empty() ? FirstLevelConfig : FirstFirstLevelConfig;
    }
    /// How many stickers of the first book are collected before the first game.
    int GetStickerIndexOffset() const;
    // Indexes in the book, the offset included.
    std::vector<int> GetHardTutorStickerIndexes() const;
    std::vector<TargetWorldSizeByIndex> GetOverrideSizes() const;
};

/// The stickers to add so that the board holds at least the configured ones, counted in first-stage units.
/// `getOwnedCount` is called once for each sticker, so one that cannot be made is tried only once.
std::vector<ActiveStickerInfo> GetMissingStickers(
    const std::vector<ActiveStickerInfo>& configured,
    const std::function<int(const std::string& stickerBookId, int stickerIndex)>& getOwnedCount);

}  // namespace board
