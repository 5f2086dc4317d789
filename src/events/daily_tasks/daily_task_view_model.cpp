#include "events/daily_tasks/daily_task_view_model.h"

#include <algorithm>

namespace events {

DailyTaskViewModel DailyTaskViewModel::Create(const DailyTaskDefinition& definition,
                                              const DailyTaskState& state, int dayIndex, bool isDayUnlocked) {
    const DailyTaskKind& kind = DailyTaskKind::Of(definition.Type);
    return {.TaskId = definition.Id,
            .DayIndex = dayIndex,
            .Type = definition.Type,
            .Title = kind.Title(definition.TargetValue),
            .Icon = kind.Icon,
            .Progress = std::min(state.Progress, definition.TargetValue),
            .TargetValue = definition.TargetValue,
            .IsClaimed = state.IsClaimed,
            .IsDayUnlocked = isDayUnlocked,
            .Reward = definition.Reward,
            .ProgressPoints = definition.ProgressPoints};
}

DailyTaskViewState DailyTaskViewModel::ViewState() const {
    using enum DailyTaskViewState;
    const auto unlocked = IsClaimed ? ClaimedUnlocked : IsCompleted() ? CompleteUnlocked : InProgressUnlocked;
    return IsDayUnlocked ? unlocked : DailyTaskViewState(int(unlocked) + 1);
}

int DisplayPriority(const DailyTaskViewModel& task) {
    return task.IsClaimed ? 2 : task.IsCompleted() ? 0 : 1;
}

DailyTaskViewModels InDisplayOrder(DailyTaskViewModels tasks) {
    std::ranges::stable_sort(tasks, {}, DisplayPriority);
    return tasks;
}

}  // namespace events
