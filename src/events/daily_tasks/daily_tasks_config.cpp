#include "events/daily_tasks/daily_tasks_config.h"

#include <set>

namespace events {

bool DailyTasksDifficulty::HasNoTaskTwice() const {
    std::set<int> ids;
    for (const auto& day : Days)
        for (const auto& task : day.Tasks)
            if (!ids.insert(task.Id).second) return false;
    return true;
}

}  // namespace events
