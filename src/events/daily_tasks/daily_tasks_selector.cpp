/*
 * Picks a day's tasks by sorting the available ones into groups, shuffling each group and taking
 * one from each in turn. The result points into the given definitions, which must outlive it.
 */
#include "events/daily_tasks/daily_tasks_selector.h"

#include <algorithm>
#include <map>

namespace events {

std::vector<const DailyTaskDefinition*> DailyTasksSelector::Select(
    const std::vector<DailyTaskDefinition>& definitions, int tasksCount,
    const DailyTaskAvailabilityContext& day, const DailyTaskAvailability& isAvailable,
    engine::Random& random) {
    std::map<DailyTaskGroup, std::vector<const DailyTaskDefinition*>> groups;
    size_t left = 0;
    for (const auto& definition : definitions)
        if (isAvailable(definition, day))
            groups[DailyTaskKind::Of(definition.Type).Group].push_back(&definition), ++left;
    for (auto& [group, tasks] : groups) random.Shuffle(tasks);

    std::vector<const DailyTaskDefinition*> selected;
    // The count is capped at what is available, or the loop would never end. A negative one
    // becomes 0.
    const size_t count = std::min(left, size_t(std::max(tasksCount, 0)));
    // With three tasks in group A, one in B and a count of 3, the order is A, B, A.
    while (selected.size() < count)
        for (auto& [group, tasks] : groups)
            if (!tasks.empty() && selected.size() < count) {
                selected.push_back(tasks.back());
                tasks.pop_back();
            }
    return selected;
}

}  // namespace events
