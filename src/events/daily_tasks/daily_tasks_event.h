#pragma once

#include "events/daily_tasks/daily_tasks_runtime.h"
#include "frame/moments.h"
#include "live/event_kind.h"
#include "live/event_pop_ups.h"

namespace events {

/// The daily tasks as a live event that never ends. It runs each week from Monday to Sunday, as long as there
/// is trusted time. Its tasks exist from the first call of Tasks on.
class DailyTasksEventWrapper : public live::UniqueEventWrapper {
  public:
    DailyTasksEventWrapper(live::EventRow row, live::LevelGetter level);

    /// Raised after any change of the tasks.
    engine::Signal<> NotificationChanged;

    /// The tasks, made at the first call; null when the settings can't be played.
    const std::shared_ptr<DailyTasksRuntime>& Tasks();
    void ShowDailyTasks();
    /// Whether the window may open by itself: some time must have passed since it was last open.
    bool IsShowDue() const;
    int GetClaimableRewardsCount() const;
    /// None before the tasks exist.
    std::string ChestId() const { return _tasks ? _tasks->ChestId() : std::string(); }

    /// Never available after the tasks could not be dealt.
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

/// Explains the daily tasks.
class DailyTasksInfoPopUp : public live::FadeOutInfoPopUp {
  public:
    void Build() override;
};

live::EventKind DailyTasksKind();

}  // namespace events
