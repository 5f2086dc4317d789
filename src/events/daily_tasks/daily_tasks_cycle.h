#pragma once

#include <optional>

#include "events/daily_tasks/daily_tasks_cycle_generator.h"
#include "events/daily_tasks/daily_tasks_points.h"

namespace events {

/// What a claim has brought, already stored but not yet paid.
struct DailyTasksClaimResult {
    IAPPayout TaskReward;
    std::vector<DailyTasksClaimedProgressReward> ProgressRewards;
    /// All of it, in the order in which it is paid.
    economy::Payouts Payouts() const;
};

/// The week in play: its tasks, its points, and how one week follows the other. Settings may have changed
/// since then: tasks that are gone are hidden, and a day of which nothing is left gets new ones beside them.
/// Should the old ones come back, what was claimed stays claimed.
class DailyTasksCycleController {
  public:
    struct Task {
        const DailyTaskDefinition* Definition = nullptr;
        DailyTaskState* State = nullptr;
        int DayIndex = 0;
        bool IsComplete() const { return State->Progress >= Definition->TargetValue; }
        bool IsClaimable() const { return IsComplete() && !State->IsClaimed; }
    };

    DailyTasksCycleController(DailyTasksSaveController& save, DailyTaskAvailability isAvailable,
                              engine::Random& random)
        : _save(save), _generator(std::move(isAvailable), random) {}

    /// Goes on with the stored week or deals the present one. Throws for settings that can't be played, and
    /// only here.
    void Initialize(const DailyTasksConfig& config, const TimeSave& now);
    /// Deals a new week when a later one has begun. The weeks between count for nothing.
    bool EnsureCurrentCycle(const TimeSave& now);
    /// Once a day.
    bool TryRegisterLogin(const TimeSave& now);
    /// Once a week, stored at once.
    bool TryMarkStartPayoutGranted();

    int GetCurrentDayIndex(const TimeSave& now) const;
    bool IsDayUnlocked(int dayIndex, const TimeSave& now) const {
        return dayIndex <= GetCurrentDayIndex(now);
    }
    TimeSave GetCycleEndTime() const;

    /// Day by day, in the order in which they were dealt.
    const std::vector<Task>& Tasks() const { return _tasks; }
    /// Null for a task of another week.
    const Task* FindTask(int taskId) const;
    const DailyTasksConfiguration& Configuration() const { return _configuration; }
    const DailyTasksDifficulty& Difficulty() const { return *_difficulty; }

    int ProgressPoints() const { return _save.Data().ProgressPoints; }
    int MaxPoints() const;
    /// Answers what is to be paid for them; with 0 points what changed settings have brought into reach.
    std::vector<DailyTasksClaimedProgressReward> AddPoints(int points);

    /// Stored at once, so that it can be paid. None for a task that is unfinished, claimed or of a later day.
    std::optional<DailyTasksClaimResult> TryClaim(int taskId, const TimeSave& now);

  private:
    void StartCycle(const TimeSave& now, const DailyTasksDifficultyProgress& progress);
    void CollectTasks();

    DailyTasksSaveController& _save;
    DailyTasksCycleGenerator _generator;
    DailyTasksConfiguration _configuration;
    const DailyTasksDifficulty* _difficulty = nullptr;
    std::vector<Task> _tasks;
};

}  // namespace events
