#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/routine.h"
#include "events/daily_tasks/daily_task_view_model.h"
#include "events/daily_tasks/daily_tasks_cycle.h"

namespace events {

/// The daily tasks of one event while they run: it counts what the player does, moves on with the days and
/// weeks, and pays what is claimed. A listener may do anything, even what begins a new week; nothing more is
/// then told of the old week.
class DailyTasksRuntime {
  public:
    explicit DailyTasksRuntime(const std::string& eventId,
                               DailyTaskAvailability isAvailable = IsDailyTaskAvailable,
                               engine::Random& random = engine::Random::Shared())
        : _save(eventId), _cycle(_save, std::move(isAvailable), random) {}
    ~DailyTasksRuntime() { Clear(); }

    /// Once. What it throws leaves nothing that counts.
    void Initialize(const DailyTasksConfig& config);
    /// Stores everything and stops for good: nothing counts and nothing can be claimed any more.
    void Clear();

    /// The first to hear of any change.
    engine::Signal<> Changed;
    /// A task that can be claimed now; not for one of a later day.
    engine::Signal<const DailyTaskViewModel&> TaskCompleted;
    /// At the start too.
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

    /// Pays the task and what its points reach. The result says what there is to show.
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
    void CycleStarted();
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
