#pragma once

#include "events/daily_tasks/daily_tasks_config.h"
#include "events/daily_tasks/daily_tasks_save.h"

/// Each week is graded by the points of its finished tasks, claimed or not; equal grades in a row make the
/// next week harder or easier.
namespace events::DailyTasksDifficultyEvaluator {

constexpr int LowResult = 0, MediumResult = 1, HighResult = 2;

int EvaluateResult(int completedPoints, int totalPoints, float lowThreshold, float highThreshold);
int CalculateStreak(const DailyTasksConfiguration& configuration,
                    const DailyTasksDifficultyProgress& previous, int result);
/// The streak stays after a move, so a player who keeps getting the same result moves on every week.
int GetNextLevelIndex(int index, int count, int result, int streak, int upgrade, int downgrade);

/// The difficulty for the week after the finished one. A week without any points to win changes nothing, nor
/// does one that the player began in its second half.
DailyTasksDifficultyProgress Evaluate(const DailyTasksConfiguration& configuration,
                                      const DailyTasksSaveData& finished);

}  // namespace events::DailyTasksDifficultyEvaluator
