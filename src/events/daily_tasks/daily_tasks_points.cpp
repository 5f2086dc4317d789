/*
 * Works out how many points each weekly reward needs, which rewards a gain of points has reached,
 * and how the progress bar shows them. Payout and bar both use InOrder and GetRequiredPoints, so a
 * mark on the bar and the moment of payment agree. The main reward always comes last, at the
 * maximum.
 */
#include "events/daily_tasks/daily_tasks_points.h"

#include <algorithm>
#include <cmath>

namespace events {

namespace {

std::vector<DailyTasksProgressRewardDefinition> InOrder(const DailyTasksCycleProgressConfig& config) {
    auto rewards = config.Rewards;
    // Rewards with equal percentages keep their order from the settings, which keeps their indices
    // steady.
    std::ranges::stable_sort(rewards, {}, &DailyTasksProgressRewardDefinition::ProgressPercentage);
    return rewards;
}

float GetNormalizedProgress(int currentPoints, const std::vector<int>& thresholds) {
    size_t reached = 0;
    while (reached < thresholds.size() && currentPoints >= thresholds[reached]) ++reached;
    // Also keeps the lines below from reading past the last threshold.
    if (reached == thresholds.size()) return 1;
    const double from = reached == 0 ? 0 : thresholds[reached - 1], to = thresholds[reached];
    const double part = std::clamp((currentPoints - from) / (to - from), 0.0, 1.0);
    // Each stretch between thresholds fills an equal part of the bar, however many points it
    // takes. With thresholds 10, 30 and 60, 20 points give (0.5 + 1) / 3 = 0.5.
    return float((part + double(reached)) / double(thresholds.size()));
}

}  // namespace

int DailyTasksProgressRewardsResolver::GetRequiredPoints(int maxPoints, float progressPercentage) {
    // Rounded up, so the percentage is really reached: 30 percent of 45 points is 13.5 and needs
    // 14.
    return int(std::ceil(double(float(maxPoints) * progressPercentage) / 100));
}

std::vector<DailyTasksClaimedProgressReward> DailyTasksProgressRewardsResolver::Resolve(
    const DailyTasksCycleProgressConfig& config, int previousPoints, int currentPoints, int maxPoints) {
    auto isCrossed = [&](int requiredPoints) {
        // Going from 10 to 30 points crosses 20 and 30 but not 10, so consecutive gains never give
        // the same threshold twice.
        return previousPoints < requiredPoints && currentPoints >= requiredPoints;
    };
    std::vector<DailyTasksClaimedProgressReward> crossed;
    int index = 0;
    for (const auto& reward : InOrder(config)) {
        if (isCrossed(GetRequiredPoints(maxPoints, reward.ProgressPercentage)))
            crossed.push_back({index, reward.ProgressPercentage, reward.Payout});
        // Counts rewards that weren't crossed too, so the index is the place in the sorted list;
        // the main reward gets the one after the last.
        ++index;
    }
    if (isCrossed(maxPoints))
        crossed.push_back({index, DailyTasksClaimedProgressReward::MainPercentage, config.MainPayout});
    return crossed;
}

DailyTasksCycleProgressViewModel DailyTasksCycleProgressViewModel::Create(
    const DailyTasksCycleProgressConfig& config, int currentPoints, int maxPoints) {
    DailyTasksCycleProgressViewModel model{currentPoints, maxPoints};
    std::vector<int> thresholds;
    const float marks = float(config.Rewards.size() + 1);
    for (const auto& reward : InOrder(config)) {
        thresholds.push_back(
            DailyTasksProgressRewardsResolver::GetRequiredPoints(maxPoints, reward.ProgressPercentage));
        // The size already includes this reward: with three rewards the marks are at 1/4, 2/4 and
        // 3/4, and the main one at 1.
        model.Rewards.push_back({thresholds.back(), float(thresholds.size()) / marks, reward.Payout});
    }
    thresholds.push_back(maxPoints);
    model.MainReward = {maxPoints, 1, config.MainPayout};
    model.NormalizedProgress = GetNormalizedProgress(currentPoints, thresholds);
    return model;
}

}  // namespace events
