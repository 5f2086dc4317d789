#pragma once

#include <vector>

#include "engine/layout.h"
#include "engine/pool.h"
#include "events/daily_tasks/daily_task_view.h"

namespace events {

/// The tasks of one day, those to be claimed on top and the claimed ones at the bottom.
class DailyTasksListView : public engine::Component {
  public:
    static DailyTasksListView& Build(engine::Node& parent, const engine::Placement& placement);

    /// Another day: all rows come in anew.
    void SetTasks(const DailyTaskViewModels& tasks, const DailyTaskView::Claim& claim);
    /// In place while it is the same tasks.
    void RefreshTasks(const DailyTaskViewModels& tasks, const DailyTaskView::Claim& claim);
    /// One that was just claimed goes to the bottom in front of the player's eyes.
    void UpdateTask(const DailyTaskViewModel& task);
    /// The first that can be claimed, or null.
    DailyTaskView* ClaimableView() const;

  private:
    DailyTaskView* Find(int taskId) const;
    void Arrange();
    engine::Ref<engine::Scroll> _scroll;
    engine::ObjectPool<DailyTaskView> _pool;
    std::vector<DailyTaskView*> _activeViews;
};

}  // namespace events
