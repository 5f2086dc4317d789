#include "events/daily_tasks/daily_tasks_cycle_generator.h"

#include <algorithm>
#include <set>

namespace events {

DailyTasksSaveData DailyTasksCycleGenerator::Generate(const DailyTasksConfiguration& configuration,
                                                      const DailyTasksDifficulty& difficulty,
                                                      const TimeSave& cycleStartedAt,
                                                      const TimeSave& now) const {
    DailyTasksSaveData week;
    week.CycleStartedAt = cycleStartedAt;
    week.ConfigurationId = configuration.Id;
    FillEmptyDays(configuration, difficulty, week, now);
    return week;
}

bool DailyTasksCycleGenerator::FillEmptyDays(const DailyTasksConfiguration& configuration,
                                             const DailyTasksDifficulty& difficulty, DailyTasksSaveData& week,
                                             const TimeSave& now) const {
    week.Days.resize(DailyTasksCycleRules::DaysCount);
    std::set<int> known, dealt;
    for (const auto& day : difficulty.Days)
        for (const auto& task : day.Tasks) known.insert(task.Id);
    auto isKnown = [&](const DailyTaskState& task) { return known.contains(task.TaskId); };
    for (const auto& day : week.Days)
        for (const auto& task : day.Tasks)
            if (isKnown(task)) dealt.insert(task.TaskId);

    const DailyTaskAvailability isFree = [&](const DailyTaskDefinition& task, const auto& day) {
        return !dealt.contains(task.Id) && (configuration.ForceAllTasksAvailable || _isAvailable(task, day));
    };
    const bool hasLoggedIn = !DailyTasksCycleSchedule::IsNewLogin(week.LastLoginAt.Time(), now);
    bool isChanged = false;
    for (int index = 0; index < int(week.Days.size()); ++index) {
        auto& day = week.Days[size_t(index)];
        day.DayIndex = index;
        if (std::ranges::any_of(day.Tasks, isKnown)) continue;
        const auto context = CreateAvailabilityContext(index, week.CycleStartedAt.Time(), now, hasLoggedIn);
        for (const auto* task :
             DailyTasksSelector::Select(difficulty.Days[size_t(index)].Tasks, configuration.TasksCountPerDay,
                                        context, isFree, _random)) {
            day.Tasks.push_back({.TaskId = task->Id, .Target = task->TargetValue});
            isChanged = true;
        }
    }
    return isChanged;
}

DailyTaskAvailabilityContext DailyTasksCycleGenerator::CreateAvailabilityContext(
    int dayIndex, const TimeSave& cycleStartedAt, const TimeSave& now, bool hasLoggedInToday) {
    const int today = DailyTasksCycleSchedule::GetCurrentDayIndex(cycleStartedAt, now);
    const TimeSave start = cycleStartedAt.StartOfDay().AddDays(std::max(dayIndex, today));
    return {dayIndex, start, start.AddDays(1),
            int(DailyTasksCycleRules::DaysCount) - today - (hasLoggedInToday ? 1 : 0)};
}

}  // namespace events
