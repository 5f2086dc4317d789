/*
 * Deals the tasks of a week into a save record and refills days whose tasks the settings have
 * since removed. Generate starts an empty week and passes it to FillEmptyDays, which does the
 * dealing in both cases: it notes which tasks the week already holds, then goes through the days
 * in order and has the selector choose from each day's list. Targets are scaled before the choice,
 * so the selector and the save work with the same numbers.
 */
#include "events/daily_tasks/daily_tasks_cycle_generator.h"

#include <algorithm>
#include <set>

namespace events {

namespace {

/// A day asks for what is usually done from Monday to its evening. Whoever begins later is asked only for the
/// share of the days from then on, rounded up. A record isn't gathered day by day and stays as it is.
int TargetFrom(int today, int dayIndex, const DailyTaskDefinition& task) {
    if (DailyTaskKind::Of(task.Type).Count == DailyTaskKind::Counting::Best) return task.TargetValue;
    // Begun on day 2, a task of day 4 with target 11 gets 3 of 5 days: (11 * 3 + 4) / 5 = 7. A day
    // that is over still counts as one day to play. The 64-bit type keeps the product from
    // overflowing.
    const int64_t daysToPlay = std::max(dayIndex - today, 0) + 1, daysFromMonday = dayIndex + 1;
    return int((task.TargetValue * daysToPlay + daysFromMonday - 1) / daysFromMonday);
}

}  // namespace

DailyTasksSaveData DailyTasksCycleGenerator::Generate(const DailyTasksConfiguration& configuration,
                                                      const DailyTasksDifficulty& difficulty,
                                                      const TimeSave& cycleStartedAt,
                                                      const TimeSave& now) const {
    DailyTasksSaveData week;
    week.CycleStartedAt = cycleStartedAt;
    week.ConfigurationId = configuration.Id;
    // The difficulty evaluator reads this later to leave out weeks that were begun late.
    week.FirstDay = DailyTasksCycleSchedule::GetCurrentDayIndex(cycleStartedAt, now);
    FillEmptyDays(configuration, difficulty, week, now);
    return week;
}

bool DailyTasksCycleGenerator::FillEmptyDays(const DailyTasksConfiguration& configuration,
                                             const DailyTasksDifficulty& difficulty, DailyTasksSaveData& week,
                                             const TimeSave& now) const {
    // A fresh week has no days yet, and the loop below needs one record for each index.
    week.Days.resize(DailyTasksCycleRules::DaysCount);
    std::set<int> known, dealt;
    for (const auto& day : difficulty.Days)
        for (const auto& task : day.Tasks) known.insert(task.Id);
    auto isKnown = [&](const DailyTaskState& task) { return known.contains(task.TaskId); };
    for (const auto& day : week.Days)
        for (const auto& task : day.Tasks)
            if (isKnown(task)) dealt.insert(task.TaskId);

    const int today = DailyTasksCycleSchedule::GetCurrentDayIndex(week.CycleStartedAt.Time(), now);
    // Today counts as a day left, so this is 1 on the last day.
    const int daysLeft = int(DailyTasksCycleRules::DaysCount) - today;
    // ForceAllTasksAvailable skips the checks of time and availability, but a task that the week
    // already held is refused even then.
    const DailyTaskAvailability isFree = [&](const DailyTaskDefinition& task, const auto& day) {
        return !dealt.contains(task.Id) &&
               (configuration.ForceAllTasksAvailable ||
                (DailyTaskKind::Of(task.Type).DaysForOne <= daysLeft && _isAvailable(task, day)));
    };
    const bool hasLoggedIn = !DailyTasksCycleSchedule::IsNewLogin(week.LastLoginAt.Time(), now);
    bool isChanged = false;
    for (int index = 0; index < int(week.Days.size()); ++index) {
        auto& day = week.Days[size_t(index)];
        day.DayIndex = index;
        // One task that the settings still have is enough to leave the day alone. Otherwise new
        // tasks are added behind the removed ones, whose states stay in the save.
        if (std::ranges::any_of(day.Tasks, isKnown)) continue;
        const auto context = CreateAvailabilityContext(index, week.CycleStartedAt.Time(), now, hasLoggedIn);
        // A copy, because the targets are changed for this player while the settings stay as they
        // are.
        auto tasks = difficulty.Days[size_t(index)].Tasks;
        for (auto& task : tasks) task.TargetValue = TargetFrom(today, index, task);
        for (const auto* task :
             DailyTasksSelector::Select(tasks, configuration.TasksCountPerDay, context, isFree, _random)) {
            // The scaled target is stored with the task, so later changes of the settings don't
            // move it.
            day.Tasks.push_back({.TaskId = task->Id, .Target = task->TargetValue});
            isChanged = true;
        }
    }
    return isChanged;
}

DailyTaskAvailabilityContext DailyTasksCycleGenerator::CreateAvailabilityContext(
    int dayIndex, const TimeSave& cycleStartedAt, const TimeSave& now, bool hasLoggedInToday) {
    const int today = DailyTasksCycleSchedule::GetCurrentDayIndex(cycleStartedAt, now);
    // A day that is over gets today's window instead: with today 3, the tasks of day 1 must be
    // possible on day 3.
    const TimeSave start = cycleStartedAt.StartOfDay().AddDays(std::max(dayIndex, today));
    // The last value is the number of days that can still bring a log-in. In a week of seven days,
    // on day 2 with today's log-in done, that is 7 - 2 - 1 = 4.
    return {dayIndex, start, start.AddDays(1),
            int(DailyTasksCycleRules::DaysCount) - today - (hasLoggedInToday ? 1 : 0)};
}

}  // namespace events
