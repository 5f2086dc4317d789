#pragma once

#include <optional>
#include <vector>

#include "frame/record.h"

namespace core {

/// The idle seconds after which the board shows hints, by the player's level. The first entry with this level
/// or a higher one holds. Players beyond the last entry get no such hints.
struct ClickerLevelTutorData {
    static constexpr char ConfigKey[] = "ClickerLevelTutorData";
    struct DelayData {
        float Delay = 0;
        int LevelNumber = 0;
        RECORD(Delay, LevelNumber)
        USABLE(AsDuration(Delay))
    };
    std::vector<DelayData> MergeDelayDatas, ClickDelayDatas;
    RECORD(MergeDelayDatas, ClickDelayDatas)

    std::optional<float> TryGetSoftMergeTutorDelay(int levelNumber) const {
        return TryGetTutorDelay(MergeDelayDatas, levelNumber);
    }
    std::optional<float> TryGetSoftClickTutorDelay(int levelNumber) const {
        return TryGetTutorDelay(ClickDelayDatas, levelNumber);
    }

  private:
    static std::optional<float> TryGetTutorDelay(const std::vector<DelayData>& delays, int levelNumber) {
        for (const DelayData& data : delays)
            if (data.LevelNumber >= levelNumber) return data.Delay;
        return {};
    }
};

}  // namespace core
