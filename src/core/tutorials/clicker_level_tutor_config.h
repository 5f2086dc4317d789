#pragma once

#include <optional>
#include <vector>

#include "frame/record.h"

namespace core {

/// After how many idle seconds the board hints at what to do, by the player's level: an entry holds up to its
/// level, as far as none before it does. Levels beyond the last one get no such hints.
struct ClickerLevelTutorData {
    static constexpr char ConfigKey[] = "ClickerLevelTutorData";
    struct DelayData {
        float Delay = 0;
        int LevelNumber = 0;
        RECORD(Delay, LevelNumber)
        USABLE(IsDuration(Delay))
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
