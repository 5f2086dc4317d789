#pragma once

#include <functional>
#include <vector>

#include "events/daily_tasks/daily_task_view_model.h"
#include "events/daily_tasks/daily_tasks_points.h"
#include "ui/state_views.h"
#include "ui/widgets.h"

namespace events {

/// The tabs from Monday to Sunday. They show the selected day, the days still to come, and the days with
/// rewards to claim.
class DailyTasksDayTabsView : public engine::Component {
  public:
    static DailyTasksDayTabsView& Build(engine::Node& parent, engine::Vec2 position,
                                        const std::function<void(int dayIndex)>& selected);
    void UpdateView(const std::vector<DailyTasksDayViewModel>& days, int selectedDayIndex);

  private:
    enum class Look { Selected, SelectedClosed, Open, Closed };
    struct Tab {
        ui::StateViews<Look> views;
        engine::Ref<engine::Node> notification;
        engine::Ref<engine::Label> count;
    };
    std::vector<Tab> _tabs;
};

/// The bar of the week's points, with rewards along it and the chest at its end.
class DailyTasksCycleProgressView : public engine::Component {
  public:
    static constexpr engine::Vec2 Size{740, 52};
    /// The main reward at its end is a button.
    static DailyTasksCycleProgressView& Build(engine::Node& parent, engine::Vec2 position,
                                              std::function<void()> mainRewardClicked);

    /// Shows another week with new marks.
    void SetCycle(const DailyTasksCycleProgressViewModel& cycle);
    void UpdateProgress(const DailyTasksCycleProgressViewModel& cycle);
    /// The reward's place in the world. The main reward has the last index.
    engine::Vec2 GetRewardPosition(int rewardIndex) const;

    /// The target of flying points.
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
