#pragma once

#include <functional>
#include <vector>

#include "events/daily_tasks/daily_task_view_model.h"
#include "events/daily_tasks/daily_tasks_points.h"
#include "ui/state_views.h"
#include "ui/widgets.h"

namespace events {

/// Monday to Sunday: which day is listed, which are still to come, and where something waits.
class DailyTasksDayTabsView : public engine::Component {
  public:
    static DailyTasksDayTabsView& Build(engine::Node& parent, engine::Vec2 position,
                                        const std::function<void(int dayIndex)>& selected);
    void UpdateView(const std::vector<DailyTasksDayViewModel>& days, int selectedDayIndex);

  private:
    enum class Look { Selected, Open, Closed };
    struct Tab {
        ui::StateViews<Look> views;
        engine::Ref<engine::Node> notification;
        engine::Ref<engine::Label> count;
    };
    std::vector<Tab> _tabs;
};

/// The week's points on their way to the chest, with the rewards along it.
class DailyTasksCycleProgressView : public engine::Component {
  public:
    static constexpr engine::Vec2 Size{740, 52};
    /// The main reward at its end is a button.
    static DailyTasksCycleProgressView& Build(engine::Node& parent, engine::Vec2 position,
                                              std::function<void()> mainRewardClicked);

    /// Another week: its marks are made anew.
    void SetCycle(const DailyTasksCycleProgressViewModel& cycle);
    void UpdateProgress(const DailyTasksCycleProgressViewModel& cycle);
    /// In the world; the main reward comes after the others.
    engine::Vec2 GetRewardPosition(int rewardIndex) const;

    /// Where flying points land.
    engine::Node& ProgressTarget() const { return *_progressTarget; }
    void AnimateProgressTargetScale();

  private:
    struct Mark {
        engine::Ref<engine::Node> node, content, claimedIcon;
        engine::Ref<engine::Label> requiredPoints;
    };
    Mark AddMark(const DailyTasksProgressRewardViewModel& reward);
    static void Update(const Mark& mark, const DailyTasksProgressRewardViewModel& reward, int currentPoints);

    engine::Ref<engine::Panel> _fill;
    engine::Ref<engine::Label> _currentPoints;
    engine::Ref<engine::Node> _progressTarget;
    engine::Ref<engine::Picture> _mainPicture;
    Mark _main;
    std::vector<Mark> _rewards;
};

}  // namespace events
