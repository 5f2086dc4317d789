#pragma once

#include <optional>

#include "events/daily_tasks/daily_tasks_cycle_generator.h"
#include "events/daily_tasks/daily_tasks_points.h"

namespace events {

/// The rewards of a claim, already stored as claimed but not yet paid.
struct DailyTasksClaimResult {
    IAPPayout TaskReward;
    std::vector<DailyTasksClaimedProgressReward> ProgressRewards;
    /// All rewards, in the order in which they are paid.
    economy::Payouts Payouts() const;
};

/// The rules of the present week with its tasks and points, and the change to the next week. Settings may
/// change during a week. Tasks keep the targets with which they were dealt. Removed tasks are then hidden,
/// and a day without any left gets new ones. If removed tasks come back, claimed ones stay claimed.
class DailyTasksCycleController {
  public:
    struct Task {
        DailyTaskDefinition Definition;
        DailyTaskState* State = nullptr;
        int DayIndex = 0;
        bool IsComplete() const { return State->Progress >= Definition.TargetValue; }
        bool IsClaimable() const { return IsComplete() && !State->IsClaimed; }
    };

    DailyTasksCycleController(DailyTasksSaveController& save, DailyTaskAvailability isAvailable,
                              engine::Random& random)
        : _save(save), _generator(std::move(isAvailable), random) {}

    /// Goes on with the stored week or deals the present one. Returns what the caller has to pay, as below.
    economy::Payouts Initialize(const DailyTasksConfig& config, const TimeSave& now);
    /// Deals the present week unless it is the stored one, or goes on with it if a clock that was wrong has
    /// shown another one meanwhile. Missed weeks don't count. None when the week is the same; else what was
    /// finished in the last one and never taken. It is stored as claimed, and the caller pays it.
    std::optional<economy::Payouts> EnsureCurrentCycle(const TimeSave& now);
    /// True for the first log-in of a day.
    bool TryRegisterLogin(const TimeSave& now);
    /// True once a week; that is stored at once.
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
    int MaxPoints() const { return PointsOf(false); }
    /// Adds points and returns the rewards to pay for them. Adding 0 points returns rewards that changed
    /// settings have brought within reach.
    std::vector<DailyTasksClaimedProgressReward> AddPoints(int points);

    /// Claims a task and stores that at once, so that the caller can pay. None for a task that is unfinished,
    /// already claimed or of a later day.
    std::optional<DailyTasksClaimResult> TryClaim(int taskId, const TimeSave& now);

  private:
    void StartCycle(const TimeSave& now, const DailyTasksDifficultyProgress& progress);
    void FillEmptyDays(const TimeSave& now);
    /// Those that the settings have; at the end of a week also those that they had.
    void CollectTasks(bool withRemoved = false);
    economy::Payouts ClaimAll(const TimeSave& now);
    int PointsOf(bool onlyClaimed) const;

    DailyTasksSaveController& _save;
    DailyTasksCycleGenerator _generator;
    DailyTasksConfiguration _configuration;
    const DailyTasksDifficulty* _difficulty = nullptr;
    std::vector<Task> _tasks;
};

}  // namespace events
