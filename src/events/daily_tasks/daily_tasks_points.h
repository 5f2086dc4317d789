#pragma once

#include <vector>

#include "events/daily_tasks/daily_tasks_config.h"

namespace events {

/// A reward on the week's bar that a claim has reached. The main one comes after all others.
struct DailyTasksClaimedProgressReward {
    /// The main reward's mark, which comes after all others.
    static constexpr float MainPercentage = 101;
    int RewardIndex = 0;  ///< The reward's position on the bar.
    float Percentage = 0;
    IAPPayout Payout;
    bool IsMain() const { return Percentage == MainPercentage; }
};

namespace DailyTasksProgressRewardsResolver {

int GetRequiredPoints(int maxPoints, float progressPercentage);
/// The rewards between the previous and the current points.
std::vector<DailyTasksClaimedProgressReward> Resolve(const DailyTasksCycleProgressConfig& config,
                                                     int previousPoints, int currentPoints, int maxPoints);

}  // namespace DailyTasksProgressRewardsResolver

/// A reward's mark on the bar.
struct DailyTasksProgressRewardViewModel {
    int RequiredPoints = 0;
    float NormalizedPosition = 0;
    IAPPayout Payout;
};

/// The week's bar. Its marks stand at equal distances whatever points they need; between two of them it fills
/// evenly.
struct DailyTasksCycleProgressViewModel {
    int CurrentPoints = 0, MaxPoints = 0;
    float NormalizedProgress = 0;
    std::vector<DailyTasksProgressRewardViewModel> Rewards;
    DailyTasksProgressRewardViewModel MainReward;

    static DailyTasksCycleProgressViewModel Create(const DailyTasksCycleProgressConfig& config,
                                                   int currentPoints, int maxPoints);
};

}  // namespace events
