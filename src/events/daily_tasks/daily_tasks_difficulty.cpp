/*
 * Turns a finished week into the difficulty of the next one. Evaluate adds up the points of the
 * week's tasks, has the finished share graded, counts equal grades in a row and moves at most one
 * level along the configured list. Nothing is kept here: grade, streak and level travel in the
 * returned progress, which the next evaluation needs as its input.
 */
#include "events/daily_tasks/daily_tasks_difficulty.h"

#include <algorithm>
#include <map>

#include "events/daily_tasks/daily_tasks_calendar.h"

namespace events::DailyTasksDifficultyEvaluator {

int EvaluateResult(int completedPoints, int totalPoints, float lowThreshold, float highThreshold) {
    // The total must be above 0, which Evaluate makes sure of. Both thresholds are inclusive: with
    // 0.4 and 0.8, 40 of 50 points are already a high result.
    const float ratio = float(completedPoints) / float(totalPoints);
    return ratio >= highThreshold ? HighResult : ratio >= lowThreshold ? MediumResult : LowResult;
}

int CalculateStreak(const DailyTasksConfiguration& configuration,
                    const DailyTasksDifficultyProgress& previous, int result) {
    if (result == MediumResult) return 0;
    if (result != previous.LastResult) return 1;
    // The cap keeps a long streak at the number needed for a move: if that is 3, a fourth equal
    // result still gives 3.
    return std::min(previous.ResultStreak + 1,
                    result == HighResult ? configuration.ResultsToUpgrade : configuration.ResultsToDowngrade);
}

int GetNextLevelIndex(int index, int count, int result, int streak, int upgrade, int downgrade) {
    // At either end of the list the index stays where it is, though the streak is kept.
    if (result == HighResult && streak >= upgrade) return std::min(index + 1, count - 1);
    if (result == LowResult && streak >= downgrade) return std::max(index - 1, 0);
    return index;
}

DailyTasksDifficultyProgress Evaluate(const DailyTasksConfiguration& configuration,
                                      const DailyTasksSaveData& finished) {
    const auto& difficulties = configuration.Difficulties;
    // This has to refer to an element of the list itself, since its index is worked out from its
    // address below.
    const auto& difficulty = SelectById(difficulties, finished.DifficultyProgress.DifficultyId);
    DailyTasksDifficultyProgress progress = finished.DifficultyProgress;
    progress.DifficultyId = difficulty.Id;

    std::map<int, const DailyTaskDefinition*> definitions;
    for (const auto& day : difficulty.Days)
        for (const auto& task : day.Tasks) definitions[task.Id] = &task;
    int completedPoints = 0, totalPoints = 0;
    for (const auto& day : finished.Days)
        for (const auto& state : day.Tasks) {
            auto found = definitions.find(state.TaskId);
            // Tasks that the settings no longer have count neither as finished nor as missed.
            if (found == definitions.end()) continue;
            const DailyTaskDefinition& task = *found->second;
            totalPoints += task.ProgressPoints;
            // The target dealt with the task decides; a stored 0 falls back to the one in the
            // settings.
            if (state.Progress >= (state.Target > 0 ? state.Target : task.TargetValue))
                completedPoints += task.ProgressPoints;
        }
    // With seven days the half is 3, so a week begun on day 3 still counts and one begun on day 4
    // doesn't. Grade and streak then stay as they were.
    const bool isMostlyMissed = finished.FirstDay > int(DailyTasksCycleRules::DaysCount) / 2;
    if (totalPoints <= 0 || isMostlyMissed) return progress;

    progress.LastResult = EvaluateResult(completedPoints, totalPoints, configuration.LowResultThreshold,
                                         configuration.HighResultThreshold);
    progress.ResultStreak = CalculateStreak(configuration, finished.DifficultyProgress, progress.LastResult);
    const int next = GetNextLevelIndex(int(&difficulty - difficulties.data()), int(difficulties.size()),
                                       progress.LastResult, progress.ResultStreak,
                                       configuration.ResultsToUpgrade, configuration.ResultsToDowngrade);
    progress.DifficultyId = difficulties[size_t(next)].Id;
    return progress;
}

}  // namespace events::DailyTasksDifficultyEvaluator
