#pragma once

#include "events/daily_tasks/daily_tasks_save.h"
#include "events/daily_tasks/daily_tasks_selector.h"

namespace events {

/// Chooses the tasks of a week: only those that can still be done in the rest of it.
class DailyTasksCycleGenerator {
  public:
    DailyTasksCycleGenerator(DailyTaskAvailability isAvailable, engine::Random& random)
        : _isAvailable(std::move(isAvailable)), _random(random) {}

    /// A week without progress.
    DailyTasksSaveData Generate(const DailyTasksConfiguration& configuration,
                                const DailyTasksDifficulty& difficulty, const TimeSave& cycleStartedAt,
                                const TimeSave& now) const;
    /// Gives new tasks to days without any that the settings still have. Returns whether there was such a
    /// day.
    bool FillEmptyDays(const DailyTasksConfiguration& configuration, const DailyTasksDifficulty& difficulty,
                       DailyTasksSaveData& week, const TimeSave& now) const;

    /// The time in which the tasks of a day can be done. Some days may be over when the week's tasks are
    /// chosen: those tasks must be possible today.
    static DailyTaskAvailabilityContext CreateAvailabilityContext(int dayIndex,
                                                                  const TimeSave& cycleStartedAt,
                                                                  const TimeSave& now, bool hasLoggedInToday);

  private:
    DailyTaskAvailability _isAvailable;
    engine::Random& _random;
};

}  // namespace events
