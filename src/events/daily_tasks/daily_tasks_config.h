#pragma once

#include <string>
#include <vector>

#include "economy/iap_payout.h"

namespace events {

using economy::IAPPayout;

/// What a task counts. The numbers are used in configurations; there is no type 14.
enum class DailyTaskType {
    MergeCore = 0,
    CollectCoreSticker = 1,
    PasteBigStickerBook = 2,
    SpendBaseEnergy = 3,
    SpendGems = 4,
    LogInDays = 5,
    CompleteClassicStickerBook = 6,
    SpendBlueEnergy = 7,
    SpendSpecialEnergy = 8,
    PasteBigStickerBookSpecial = 9,
    SendDeliveryElement = 10,
    CompleteDeliveryBook = 11,
    ReachFruitDropScore = 12,
    MergeFruitDropItem = 13,
    ReachHorseRaceStage = 15,
    UseHint = 16,
    WatchRewardedVideo = 17,
    UnlockBubble = 18,
    PasteStory = 19,
    PasteStorySpecial = 20,
};

struct DailyTaskDefinition {
    int Id = 0;  ///< Unique over all days of a difficulty.
    DailyTaskType Type = DailyTaskType::MergeCore;
    int TargetValue = 0;
    int ProgressPoints = 0;
    IAPPayout Reward;
    RECORD(Id, Type, TargetValue, ProgressPoints, Reward)
    USABLE(AsAmount(TargetValue), AsAmount(ProgressPoints))
};

struct DailyTasksDayConfig {
    std::vector<DailyTaskDefinition> Tasks;  ///< The day's tasks are drawn from these.
    RECORD(Tasks)
};

struct DailyTasksProgressRewardDefinition {
    float ProgressPercentage = 0;  ///< In percent of all points of the week.
    IAPPayout Payout;
    RECORD(ProgressPercentage, Payout)
};

struct DailyTasksCycleProgressConfig {
    std::vector<DailyTasksProgressRewardDefinition> Rewards;
    IAPPayout MainPayout;  ///< For the last point.
    RECORD(Rewards, MainPayout)
};

struct DailyTasksDifficulty {
    int Id = 0;
    std::string ChestId;  ///< The chest whose contents stand beside the main reward.
    DailyTasksCycleProgressConfig CycleProgress;
    std::vector<DailyTasksDayConfig> Days;  ///< Monday to Sunday.
    RECORD(Id, ChestId, CycleProgress, Days)
    USABLE(Days.size() >= 7, HasNoTaskTwice())

  private:
    bool HasNoTaskTwice() const;
};

struct DailyTasksConfiguration {
    int Id = 0;
    float LowResultThreshold = 0.53f;
    float HighResultThreshold = 1;
    int ResultsToUpgrade = 2;
    int ResultsToDowngrade = 2;
    bool ForceAllTasksAvailable = false;
    int TasksCountPerDay = 4;
    IAPPayout EventStartPayout;                      ///< Once a week.
    std::vector<DailyTasksDifficulty> Difficulties;  ///< From the easiest on.
    RECORD(Id, LowResultThreshold, HighResultThreshold, ResultsToUpgrade, ResultsToDowngrade,
           ForceAllTasksAvailable, TasksCountPerDay, EventStartPayout, Difficulties)
    USABLE(AsCount(TasksCountPerDay), !Difficulties.empty())
};

struct DailyTasksConfig {
    static constexpr char ConfigKey[] = "DailyTasksConfig";
    int PopUpGap = 600;  ///< Seconds between two automatic openings of the window.
    std::vector<DailyTasksConfiguration> Configurations;
    RECORD(PopUpGap, Configurations)
    USABLE(!Configurations.empty())
};

/// The entry with this id. Settings may have changed while the player was away, so the first entry replaces a
/// missing one. Only an empty list is an error.
template <class T>
const T& SelectById(const std::vector<T>& list, int id) {
    for (const T& item : list)
        if (item.Id == id) return item;
    return list.at(0);
}

}  // namespace events
