/*
 * Shows the tasks of a day as pooled rows in a scroll list. `_activeViews` holds the rows in
 * display order, and the nodes are brought into the same order by calling MoveToTop on one after
 * another: the row moved last ends up lowest in the list. SetTasks deals out new rows, while the
 * other updates keep the rows and only rearrange them where possible.
 */
#include "events/daily_tasks/daily_tasks_list_view.h"

#include <algorithm>

namespace events {

namespace {

constexpr int PoolSize = 4;
constexpr float ShowDelayStep = 0.04f, Spacing = 26;

}  // namespace

DailyTasksListView& DailyTasksListView::Build(engine::Node& parent, const engine::Placement& placement) {
    auto& scroll = ui::AddList(parent, placement, Spacing);
    auto& list = scroll.GetNode().Add<DailyTasksListView>();
    list._scroll = scroll;
    list._pool = engine::ObjectPool<DailyTaskView>(
        {.size = PoolSize, .container = scroll.Content(), .build = DailyTaskView::Build});
    return list;
}

void DailyTasksListView::SetTasks(const DailyTaskViewModels& tasks, const DailyTaskView::Claim& claim) {
    // Rows go back to the pool before new ones are taken, so they can be used again at once.
    for (auto* view : _activeViews) {
        view->Release();
        _pool.ReturnElementToPool(*view);
    }
    _activeViews.clear();
    for (const auto& task : InDisplayOrder(tasks)) {
        DailyTaskView* view = _pool.GetElement();
        // A reused row may still have its old place among the nodes; this puts it below the rows
        // added so far.
        view->GetNode().MoveToTop();
        view->Initialize(task, claim);
        // The number of rows already added sets the delay: 0 for the first row, 0.12 for the
        // fourth.
        view->AnimateShow(float(_activeViews.size()) * ShowDelayStep);
        _activeViews.push_back(view);
    }
    _scroll->SetNormalizedPosition(0);
}

void DailyTasksListView::RefreshTasks(const DailyTaskViewModels& tasks, const DailyTaskView::Claim& claim) {
    // Equal counts and a row for each task mean the same set, as long as ids are unique. A
    // different order doesn't matter, since Arrange sorts again.
    const bool isSame = tasks.size() == _activeViews.size() &&
                        std::ranges::all_of(tasks, [this](const auto& task) { return Find(task.TaskId); });
    if (!isSame) return SetTasks(tasks, claim);
    for (const auto& task : tasks) Find(task.TaskId)->UpdateView(task);
    Arrange();
}

void DailyTasksListView::UpdateTask(const DailyTaskViewModel& task) {
    DailyTaskView* view = Find(task.TaskId);
    if (!view) return;
    // Only the step from unclaimed to claimed is animated. The early return leaves the order
    // alone, and the callback moves the row in the vector and among the nodes together.
    if (task.IsClaimed && !view->ViewModel().IsClaimed)
        return view->AnimateClaim(task, [this, view] {
            std::erase(_activeViews, view);
            _activeViews.push_back(view);
            view->GetNode().MoveToTop();
        });
    view->UpdateView(task);
    Arrange();
}

void DailyTasksListView::Arrange() {
    // A stable sort, so rows of equal priority don't change places at an update.
    std::ranges::stable_sort(_activeViews, {},
                             [](const DailyTaskView* view) { return DisplayPriority(view->ViewModel()); });
    for (auto* view : _activeViews) view->GetNode().MoveToTop();
}

DailyTaskView* DailyTasksListView::ClaimableView() const {
    // The first match is also the uppermost row, because the vector is in display order.
    auto found = std::ranges::find_if(_activeViews, [](auto* view) { return view->ViewModel().CanClaim(); });
    return found == _activeViews.end() ? nullptr : *found;
}

DailyTaskView* DailyTasksListView::Find(int taskId) const {
    auto found =
        std::ranges::find_if(_activeViews, [&](auto* view) { return view->ViewModel().TaskId == taskId; });
    return found == _activeViews.end() ? nullptr : *found;
}

}  // namespace events
