#include "events/daily_tasks/daily_tasks_config.h"

#include <fmt/format.h>

#include <set>
#include <stdexcept>

#include "events/daily_tasks/daily_tasks_calendar.h"

namespace events {

void DailyTasksConfiguration::Validate() const {
    if (Difficulties.empty()) throw std::invalid_argument("daily tasks without a difficulty");
    for (const auto& difficulty : Difficulties) {
        if (difficulty.Days.size() < DailyTasksCycleRules::DaysCount)
            throw std::invalid_argument(
                fmt::format("daily tasks: difficulty {} has {} days", difficulty.Id, difficulty.Days.size()));
        std::set<int> ids;
        for (const auto& day : difficulty.Days)
            for (const auto& task : day.Tasks)
                if (!ids.insert(task.Id).second)
                    throw std::invalid_argument(
                        fmt::format("daily tasks: difficulty {} has task {} twice", difficulty.Id, task.Id));
    }
}

}  // namespace events
