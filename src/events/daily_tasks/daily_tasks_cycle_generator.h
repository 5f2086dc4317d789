#pragma once

#include "events/daily_tasks/daily_tasks_save.h"
#include "events/daily_tasks/daily_tasks_selector.h"

namespace events {

/// Deals the tasks of a week: only those that can still be done in what is left of it.
class DailyTasksCycleGenerator {
  public:
    DailyTasksCycleGenerator(DailyTaskAvailability isAvailable, engine::Random& random)
        : _isAvailable(std::move(isAvailable)), _random(random) {}

    /// A week without progress.
    DailyTasksSaveData Generate(const DailyTasksConfiguration& configuration,
                                const DailyTasksDifficulty& difficulty, const TimeSave& cycleStartedAt,
                                const TimeSave& now) const;
    /// Days of which the settings have left no task get new ones beside the old. Answers whether there was
    /// any.
    bool FillEmptyDays(const DailyTasksConfiguration& configuration, const DailyTasksDifficulty& difficulty,
                       DailyTasksSaveData& week, const TimeSave& now) const;

    /// When the tasks of a day can be done. The week may be dealt when some of its days are over: what they
    /// ask for must be possible today.
    static DailyTaskAvailabilityContext CreateAvailabilityContext(int dayIndex,
                                                                  const TimeSave& cycleStartedAt,
                                                                  const TimeSave& now, bool hasLoggedInToday);

  private:
    DailyTaskAvailability _isAvailable;
    engine::Random& _random;
};

}  // namespace events
