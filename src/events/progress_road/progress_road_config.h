#pragma once

#include <algorithm>
#include <vector>

#include "config/condition.h"
#include "economy/iap_payout.h"

namespace events {

/// One stage: the number of books, the time, and the reward.
struct ProgressRoadStageData {
    int Count = 0;
    int Seconds = 0;
    economy::IAPPayout Reward;
    RECORD(Count, Seconds, Reward)
    USABLE(AsPrice(Count, MostCount), AsDuration(Seconds))
};

struct ProgressRoadInfo {
    int Id = 0;
    config::ConditionWrapper ExpressionCondition = config::ConditionWrapper::None();
    /// The player's progress is stored as a position: add new stages only at the end.
    std::vector<ProgressRoadStageData> Stages;
    RECORD(Id, ExpressionCondition, Stages)
};

struct ProgressRoadEventConfig {
    static constexpr char ConfigKey[] = "ProgressRoadEventConfig";
    int PopUpGap = 600;
    /// Players get the first one whose condition holds, and keep it for the whole event.
    std::vector<ProgressRoadInfo> Configurations;
    RECORD(PopUpGap, Configurations)
};

}  // namespace events
