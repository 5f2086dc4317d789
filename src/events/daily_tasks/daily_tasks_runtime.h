#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/routine.h"
#include "events/daily_tasks/daily_task_view_model.h"
#include "events/daily_tasks/daily_tasks_cycle.h"

namespace events {

/// Runs the daily tasks of one event: counts the player's actions, begins new days and weeks, and pays
/// claimed rewards. A listener may do anything, even something that begins a new week; then no more signals
/// about the old week are raised.
class DailyTasksRuntime {
  public:
    explicit DailyTasksRuntime(const std::string& eventId,
                               DailyTaskAvailability isAvailable = IsDailyTaskAvailable,
                               engine::Random& random = engine::Random::Shared())
        : _save(eventId), _cycle(_save, std::move(isAvailable), random) {}
    ~DailyTasksRuntime() { Clear(); }

    /// Call it once. If it throws, nothing is counted.
    void Initialize(const DailyTasksConfig& config);
    /// Stores everything and stops for good: nothing counts and nothing can be claimed any more.
    void Clear();

    /// Raised first, at every change.
    engine::Signal<> Changed;
    /// Raised for a task that can be claimed from now on; not for one of a later day.
    engine::Signal<const DailyTaskViewModel&> TaskCompleted;
    /// Also raised at the start.
    engine::Signal<> CycleChanged, TasksChanged;
    engine::Signal<int> TaskChanged;
    engine::Signal<> DaysChanged;
    engine::Signal<> ClaimableRewardsChanged;

    bool EnsureCurrentCycle();
    const std::string& ChestId() const { return _cycle.Difficulty().ChestId; }
    const IAPPayout& EventStartPayout() const { return _cycle.Configuration().EventStartPayout; }
    bool TryMarkStartPayoutGranted() { return _cycle.TryMarkStartPayoutGranted(); }

    int GetCurrentDayIndex() const;
    std::vector<DailyTasksDayViewModel> GetDays() const;
    DailyTaskViewModels GetViewModels(int dayIndex) const;
    /// None for a task of another week.
    std::optional<DailyTaskViewModel> GetViewModel(int taskId) const;
    DailyTasksCycleProgressViewModel GetCycleProgressViewModel() const;
    TimeSave GetCycleEndTime() const { return _cycle.GetCycleEndTime(); }
    int GetClaimableRewardsCount() const;

    /// Pays the task's reward, and the rewards that its points reach. The result lists them for the views.
    std::optional<DailyTasksClaimResult> TryClaim(int taskId);

    // For testers.
    /// They pay nothing.
    void AddDebugPoints(int count) { _cycle.AddPoints(count); }
    bool CompleteOneDebugTask();
    void SetAllDebugTasksProgress(int percentage);

  private:
    void PayProgressRewards();
    void StartCounting();
    void RegisterLogin();
    /// Weeks change in the middle of play, or while the player is away. That costs nobody what was won.
    void CycleStarted(const economy::Payouts& wonBefore);
    void TaskProgressed(int taskId);
    engine::Routine WatchDays();
    DailyTaskViewModel Show(const DailyTasksCycleController::Task& task) const;

    DailyTasksSaveController _save;
    DailyTasksCycleController _cycle;
    std::vector<engine::Connection> _counters;
    engine::RoutineHandle _days;
    int _cycleNumber = 0;
};

}  // namespace events
