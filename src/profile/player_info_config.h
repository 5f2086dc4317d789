#pragma once

#include <vector>

#include "economy/iap_payout.h"
#include "frame/record.h"

namespace profile {

/// One level of the road: the stars it needs after the last level, and its reward.
struct PlayerRewardRoadLevelInfo {
    int StarsForOpen = 0;
    economy::IAPPayout Payout;
    RECORD(StarsForOpen, Payout)
};

/// The road of levels. Its first entry is level 2: on level 1 the player begins.
struct PlayerInfoConfig {
    static constexpr char ConfigKey[] = "PlayerInfoConfig";
    std::vector<PlayerRewardRoadLevelInfo> RewardRoad;
    RECORD(RewardRoad)
    USABLE(!RewardRoad.empty())
};

}  // namespace profile
