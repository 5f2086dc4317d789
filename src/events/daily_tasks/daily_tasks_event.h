#pragma once

#include "events/daily_tasks/daily_tasks_runtime.h"
#include "frame/moments.h"
#include "live/event_pop_ups.h"
#include "live/event_kind.h"

namespace events {

/// The event that never ends: each week from Monday to Sunday, for as long as there is trusted time. Its
/// tasks exist from the first look at it on.
class DailyTasksEventWrapper : public live::UniqueEventWrapper {
  public:
    DailyTasksEventWrapper(live::EventRow row, live::LevelGetter level);

    /// Something about the tasks has changed.
    engine::Signal<> NotificationChanged;

    /// The tasks, or null when they can't be had.
    const std::shared_ptr<DailyTasksRuntime>& Tasks();
    void ShowDailyTasks();
    /// Whether the window should open by itself: in a while after it was last open.
    bool IsShowDue() const;
    int GetClaimableRewardsCount() const;
    /// None before the tasks exist.
    std::string ChestId() const { return _tasks ? _tasks->ChestId() : std::string(); }

    /// Never available with settings that can't be played.
    live::UniqueEventState State() const override;
    bool IsCanCreateView() const override;
    bool IsHasReward() const override { return GetClaimableRewardsCount() > 0; }
    bool CalculateIsNotificationActive() const override;
    void Dispose() override;

  private:
    void RestartWeeklySchedule();
    void StartCycle(DailyTasksRuntime& tasks);

    std::shared_ptr<const DailyTasksConfig> _config;
    /// Shared with the window, which may outlive this.
    std::shared_ptr<DailyTasksRuntime> _tasks;
    engine::Connection _changed, _cycleChanged;
    frame::LastTime _lastPopUpShowTime{DailyTasksRepository::LastPopUpShowTimeSaveKey};
    bool _isBroken = false;
};

/// How it is played.
class DailyTasksInfoPopUp : public live::FadeOutInfoPopUp {
  public:
    void Build() override;
};

live::EventKind DailyTasksKind();

}  // namespace events
