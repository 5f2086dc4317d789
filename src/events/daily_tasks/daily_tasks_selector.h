#pragma once

#include "engine/random.h"
#include "events/daily_tasks/daily_task_kinds.h"

namespace events {

namespace DailyTasksSelector {

/// The tasks of one day: one of each group in turn, drawn at random within the group.
std::vector<const DailyTaskDefinition*> Select(const std::vector<DailyTaskDefinition>& definitions,
                                               int tasksCount, const DailyTaskAvailabilityContext& day,
                                               const DailyTaskAvailability& isAvailable,
                                               engine::Random& random);

}  // namespace DailyTasksSelector

}  // namespace events
