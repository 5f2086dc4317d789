#pragma once

#include <memory>
#include <vector>

#include "events/daily_tasks/daily_tasks_list_view.h"
#include "events/daily_tasks/daily_tasks_runtime.h"
#include "events/daily_tasks/daily_tasks_week_views.h"
#include "ui/window_pop_up.h"

namespace economy {
class DailyTasksPinataMessage;
}

namespace events {

/// A finger points at the first task that can be claimed, until the player has claimed a few.
class DailyTasksRewardTutor {
  public:
    explicit DailyTasksRewardTutor(engine::Node& finger);
    void Show(const DailyTaskView& task);
    void Hide();
    bool IsPointingAt(int taskId) const { return _taskId == taskId && _finger->IsActive(); }
    void RecordClaim();

  private:
    engine::Ref<engine::Node> _finger, _defaultParent;
    DailyTasksRepository _repository;
    int _taskId = 0;
};

/// The daily tasks' window: the week's points and days, and the tasks of the selected day. The runtime pays
/// claimed rewards; the window only shows them.
class DailyTasksPopUp : public ui::WindowPopUp {
  public:
    DailyTasksPopUp() : WindowPopUp(frame::PopUpAutoHideBanner) {}
    void Build() override;
    void Show(std::shared_ptr<DailyTasksRuntime> tasks, std::function<void()> onNeedFeedback);
    void HidePopUp() override;

  protected:
    void OnDisabled() override { Leave(); }

  private:
    void Listen();
    void Leave();
    void SelectToday();
    void RebuildForNewCycle();
    void UpdateDays();
    void UpdateTabs();
    void UpdateTask(int taskId);
    void UpdateRewardTutor();
    void SelectDay(int dayIndex);
    void Claim(int taskId, engine::Vec2 reward, engine::Vec2 points);
    void ShowRewards(const DailyTasksClaimResult& result, const DailyTaskViewModel& task, engine::Vec2 reward,
                     engine::Vec2 points);
    void TogglePinataMessage();
    DailyTaskView::Claim ClaimAction();

    std::shared_ptr<DailyTasksRuntime> _tasks;
    std::function<void()> _onNeedFeedback;
    std::vector<engine::Connection> _listening;
    TimeSave _displayedCycleEndTime;
    int _selectedDayIndex = 0;

    engine::Ref<ui::Countdown> _timer;
    engine::Ref<DailyTasksCycleProgressView> _cycleProgress;
    engine::Ref<DailyTasksDayTabsView> _dayTabs;
    engine::Ref<DailyTasksListView> _tasksList;
    engine::Ref<economy::DailyTasksPinataMessage> _pinataMessage;
    std::unique_ptr<DailyTasksRewardTutor> _rewardTutor;
};

}  // namespace events
