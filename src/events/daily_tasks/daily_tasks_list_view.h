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

    /// Shows the tasks of another day with new rows.
    void SetTasks(const DailyTaskViewModels& tasks, const DailyTaskView::Claim& claim);
    /// Updates the rows in place if the tasks are the same.
    void RefreshTasks(const DailyTaskViewModels& tasks, const DailyTaskView::Claim& claim);
    /// Updates one task. If it was just claimed, the player sees its row move to the bottom.
    void UpdateTask(const DailyTaskViewModel& task);
    /// The first row that can be claimed, or null.
    DailyTaskView* ClaimableView() const;

  private:
    DailyTaskView* Find(int taskId) const;
    void Arrange();
    engine::Ref<engine::Scroll> _scroll;
    engine::ObjectPool<DailyTaskView> _pool;
    std::vector<DailyTaskView*> _activeViews;
};

}  // namespace events
