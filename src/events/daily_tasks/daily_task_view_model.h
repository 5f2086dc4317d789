#pragma once

#include <string>
#include <vector>

#include "events/daily_tasks/daily_task_kinds.h"

namespace events {

enum class DailyTaskViewState {
    InProgressUnlocked,
    InProgressLocked,
    CompleteUnlocked,
    CompleteLocked,
    ClaimedUnlocked,
    ClaimedLocked
};

/// The data of a task's view, made anew for each refresh.
struct DailyTaskViewModel {
    int TaskId = 0, DayIndex = 0;
    DailyTaskType Type = DailyTaskType::MergeCore;
    std::string Title;
    const char* Icon = "";
    int Progress = 0, TargetValue = 0;
    bool IsClaimed = false, IsDayUnlocked = false;
    IAPPayout Reward;
    int ProgressPoints = 0;

    static DailyTaskViewModel Create(const DailyTaskDefinition& definition, const DailyTaskState& state,
                                     int dayIndex, bool isDayUnlocked);
    bool IsCompleted() const { return Progress >= TargetValue; }
    bool CanClaim() const { return !IsClaimed && IsCompleted() && IsDayUnlocked; }
    DailyTaskViewState ViewState() const;
};
using DailyTaskViewModels = std::vector<DailyTaskViewModel>;

/// Sorts tasks: those that can be claimed first, claimed ones last.
int DisplayPriority(const DailyTaskViewModel& task);
DailyTaskViewModels InDisplayOrder(DailyTaskViewModels tasks);

/// A day's tab.
struct DailyTasksDayViewModel {
    int DayIndex = 0;
    bool IsUnlocked = false;
    int ClaimableRewardsCount = 0;
};

}  // namespace events
