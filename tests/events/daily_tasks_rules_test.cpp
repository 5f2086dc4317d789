/*
 * Checks the rules of daily tasks that need no running game: the calendar of the week, the draw of
 * tasks, the change of difficulty, the points on the way to rewards and the order of display. Most
 * rules are called directly with small made-up values, so each expected number can be worked out
 * by hand. The last test reads the settings that are delivered with the game and holds them to
 * what these rules need.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "config/shipped_defaults.h"
#include "content/catalogue/levels_configuration.h"
#include "economy/chests_config.h"
#include "engine/game_loop.h"
#include "events/daily_tasks/daily_task_view_model.h"
#include "events/daily_tasks/daily_tasks_difficulty.h"
#include "events/daily_tasks/daily_tasks_points.h"
#include "events/daily_tasks/daily_tasks_selector.h"

namespace events {
namespace {

using enum DailyTaskType;

TEST(DailyTasksCalendar, WeeksBeginOnMonday) {
    using namespace DailyTasksCycleSchedule;
    const TimeSave monday{2025, 3, 3};
    // The first moment of Monday and the last second of Sunday belong to the same week.
    for (const TimeSave& now : {monday, TimeSave{2025, 3, 3, 0, 0, 1}, TimeSave{2025, 3, 9, 23, 59, 59}})
        EXPECT_EQ(GetWeekStart(now), monday) << now.ToString();
    EXPECT_EQ(GetWeekStart({2025, 3, 10}), TimeSave(2025, 3, 10));
    // A date before 1970, where a count of days since then is negative and rounding towards zero
    // would land in the wrong week.
    EXPECT_EQ(GetWeekStart({1969, 12, 31}), TimeSave(1969, 12, 29));
    EXPECT_EQ(GetCycleEndTime(monday), TimeSave(2025, 3, 10));

    struct Case {
        TimeSave now;
        int day;
    };
    // The index is kept within 0 to 6: a clock before the week gives its first day, one long after
    // it the last.
    for (const auto& [now, day] : std::initializer_list<Case>{{{2025, 2, 1}, 0},
                                                              {{2025, 3, 3, 23, 59, 59}, 0},
                                                              {{2025, 3, 4}, 1},
                                                              {{2025, 3, 9}, 6},
                                                              {{2025, 5, 1}, 6}})
        EXPECT_EQ(GetCurrentDayIndex(monday, now), day) << now.ToString();
}

TEST(DailyTasksCalendar, OneLoginADay) {
    const TimeSave now{2025, 3, 7, 12};
    struct Case {
        TimeSave last;
        bool isNew;
    };
    // A new calendar day makes a new login, even one second after midnight. A saved login 13 hours
    // ahead of the clock still counts as today's, but one 36 hours ahead does not, so a clock that
    // was set back doesn't block logins for long.
    for (const auto& [last, isNew] : std::initializer_list<Case>{{{}, true},
                                                                 {{2025, 3, 6, 23, 59, 59}, true},
                                                                 {{2025, 3, 7, 0, 0, 0}, false},
                                                                 {{2025, 3, 7, 12}, false},
                                                                 {{2025, 3, 8, 1}, false},
                                                                 {{2025, 3, 9}, true}})
        EXPECT_EQ(DailyTasksCycleSchedule::IsNewLogin(last, now), isNew) << last.ToString();
}

TEST(DailyTasksSelector, TakesOneOfEachGroupInTurn) {
    const std::vector<DailyTaskDefinition> tasks{{1, SpendGems, 5},          {2, MergeCore, 5},
                                                 {3, CollectCoreSticker, 5}, {4, LogInDays, 1},
                                                 {5, PasteStory, 5},         {6, SpendBaseEnergy, 5}};
    struct Case {
        int count;
        std::vector<int> available;
        std::vector<DailyTaskGroup> groups;
    };
    using enum DailyTaskGroup;
    // Groups take turns in a fixed order, and those without an available task are skipped. In the
    // second case no event task is left, so after Monetization the turn comes back to
    // CoreGameplay. Too few tasks give a shorter list, and a negative count an empty one.
    for (const auto& [count, available, groups] : std::initializer_list<Case>{
             {4, {1, 2, 3, 4, 5, 6}, {Basic, CoreGameplay, TimeLimitedEvent, Monetization}},
             {4, {1, 2, 3, 4, 6}, {Basic, CoreGameplay, Monetization, CoreGameplay}},
             {4, {2, 3, 6}, {CoreGameplay, CoreGameplay, CoreGameplay}},
             {2, {2, 3, 6}, {CoreGameplay, CoreGameplay}},
             {-1, {2, 3}, {}}})
        for (uint64_t seed = 0; seed < 20; ++seed) {
            engine::Random random(seed);
            // The context is ignored, as only the listed ids decide in this test.
            auto isAvailable = [&](const DailyTaskDefinition& task, const auto&) {
                return std::ranges::count(available, task.Id) > 0;
            };
            std::set<int> ids;
            std::vector<DailyTaskGroup> drawn;
            for (const auto* task : DailyTasksSelector::Select(tasks, count, {}, isAvailable, random)) {
                EXPECT_EQ(std::ranges::count(available, task->Id), 1);
                ids.insert(task->Id);
                drawn.push_back(DailyTaskKind::Of(task->Type).Group);
            }
            EXPECT_EQ(drawn, groups);
            EXPECT_EQ(ids.size(), groups.size()) << "no task twice";
        }
}

/// Finishes these numbers of ten tasks with 10 points in each week. Returns the difficulties of the following
/// weeks.
std::vector<int> DifficultiesAfter(std::vector<int> finishedTasks, int first, int firstDay = 0) {
    // The difficulties are listed from easy to hard, and a step goes to the neighbour in this
    // list.
    DailyTasksConfiguration configuration{.Difficulties = {{.Id = 10}, {.Id = 20}, {.Id = 30}}};
    for (auto& difficulty : configuration.Difficulties) {
        difficulty.Days.resize(7);
        // Ten tasks of 10 points make 100 possible points, so each finished task stands for 10
        // percent.
        for (int id = 0; id < 10; ++id) difficulty.Days[0].Tasks.push_back({id, MergeCore, 5, 10});
    }
    DailyTasksSaveData week;
    week.DifficultyProgress.DifficultyId = first;
    week.FirstDay = firstDay;
    std::vector<int> difficulties;
    for (int finished : finishedTasks) {
        week.Days = {{}};
        // Progress 5 reaches the target and 4 just misses it, so unfinished tasks must bring no
        // points at all.
        for (int id = 0; id < 10; ++id) week.Days[0].Tasks.push_back({id, id < finished ? 5 : 4});
        // The result goes into the next week, which is how a streak builds up over several rounds.
        week.DifficultyProgress = DailyTasksDifficultyEvaluator::Evaluate(configuration, week);
        difficulties.push_back(week.DifficultyProgress.DifficultyId);
    }
    return difficulties;
}

TEST(DailyTasksDifficulty, FollowsThePlayer) {
    using Ids = std::vector<int>;
    // One strong week changes nothing, the second in a row raises the difficulty, and so does each
    // further one until the last is reached.
    EXPECT_EQ(DifficultiesAfter({10, 10, 10, 10}, 10), (Ids{10, 20, 30, 30}));
    // Seven of ten is a medium week. It ends the streak, so two more strong ones are needed.
    EXPECT_EQ(DifficultiesAfter({10, 7, 10, 10}, 10), (Ids{10, 10, 10, 20}));
    // Half of the points is still a weak week. The way down follows the same rule and ends at the
    // first difficulty.
    EXPECT_EQ(DifficultiesAfter({0, 5, 5, 5}, 30), (Ids{30, 20, 10, 10}));
    // Strong and weak weeks in turn never make a streak of two.
    EXPECT_EQ(DifficultiesAfter({10, 0, 10, 0}, 20), (Ids{20, 20, 20, 20}));
    EXPECT_EQ(DifficultiesAfter({10, 10}, 77), (Ids{10, 20})) << "a removed difficulty is the first one";
    EXPECT_EQ(DifficultiesAfter({10, 10}, 10, 3), (Ids{10, 20})) << "begun on a Thursday";
    // The first day is counted from 0 for Monday, so 4 is a Friday. Such a short week is not
    // judged, while one from Thursday is.
    EXPECT_EQ(DifficultiesAfter({10, 10}, 10, 4), (Ids{10, 10})) << "a weekend says little";

    using namespace DailyTasksDifficultyEvaluator;
    // Reaching the lower bound is enough for a medium result. The upper bound is 1, so a single
    // missing point out of 100 already prevents a high one.
    EXPECT_EQ(EvaluateResult(53, 100, 0.53f, 1), MediumResult);
    EXPECT_EQ(EvaluateResult(52, 100, 0.53f, 1), LowResult);
    EXPECT_EQ(EvaluateResult(99, 100, 0.53f, 1), MediumResult);

    DailyTasksSaveData nothing;
    // Begins with one strong week behind the player, a streak that an empty week must neither
    // break nor extend.
    nothing.DifficultyProgress = {10, HighResult, 1};
    const auto next = Evaluate({.Difficulties = {{.Id = 10}}}, nothing);
    EXPECT_EQ(next.ResultStreak, 1) << "a week without points changes nothing";
}

TEST(DailyTasksPoints, RewardsStandOnTheWay) {
    // The rewards are out of order on purpose of the check: the resolver numbers them by
    // percentage, so the one at 25 gets index 0. Of 20 points they need 5, 10 and 20.
    const DailyTasksCycleProgressConfig config{{{50, {{}, 2}}, {25, {{}, 1}}, {100, {{}, 3}}}, {{}, 4}};
    auto crossed = [&](int from, int to) {
        std::vector<std::pair<int, int>> rewards;
        for (const auto& reward : DailyTasksProgressRewardsResolver::Resolve(config, from, to, 20)) {
            rewards.emplace_back(reward.RewardIndex, reward.Payout.Amount);
            // The main payout comes after the three rewards and so has the index 3.
            EXPECT_EQ(reward.IsMain(), reward.RewardIndex == 3);
        }
        return rewards;
    };
    using Rewards = std::vector<std::pair<int, int>>;
    EXPECT_EQ(crossed(0, 4), Rewards{});
    // The step from 4 to 6 passes the 5 points of the first reward.
    EXPECT_EQ(crossed(4, 6), (Rewards{{0, 1}}));
    // Reaching the full 20 gives the last reward and the main payout together. The first one was
    // passed before and must not be paid again.
    EXPECT_EQ(crossed(6, 20), (Rewards{{1, 2}, {2, 3}, {3, 4}}));
    // Without any points to win there is nothing to cross, although 0 of 0 could be taken for
    // complete.
    EXPECT_TRUE(DailyTasksProgressRewardsResolver::Resolve(config, 0, 0, 0).empty());
    // Half of 7 is 3.5 and is rounded up to 4, as 3 points would be less than 50 percent. A whole
    // result such as 30 percent of 10 must stay 3.
    EXPECT_EQ(DailyTasksProgressRewardsResolver::GetRequiredPoints(7, 50), 4);
    EXPECT_EQ(DailyTasksProgressRewardsResolver::GetRequiredPoints(10, 30), 3);

    auto progress = [&](int points) {
        return DailyTasksCycleProgressViewModel::Create(config, points, 20).NormalizedProgress;
    };
    EXPECT_FLOAT_EQ(progress(0), 0);
    EXPECT_FLOAT_EQ(progress(7), 0.35f);
    EXPECT_FLOAT_EQ(progress(20), 1);
    // A total of 0 counts as full and avoids a division by zero.
    EXPECT_FLOAT_EQ(DailyTasksCycleProgressViewModel::Create(config, 0, 0).NormalizedProgress, 1);
    EXPECT_FLOAT_EQ(DailyTasksCycleProgressViewModel::Create({}, 5, 20).NormalizedProgress, 0.25f);
}

TEST(DailyTaskViewModels, WhatCanBeTakenStandsFirst) {
    DailyTaskViewModels tasks;
    // With a target of 5, task 1 has been claimed, 3 and 5 are finished, 2 and 4 are still open.
    for (const DailyTaskState& state : {DailyTaskState{1, 5, true}, {2, 3}, {3, 9}, {4, 0}, {5, 5}})
        tasks.push_back(DailyTaskViewModel::Create({state.TaskId, MergeCore, 5}, state, 0, true));
    std::vector<int> ids;
    for (const auto& task : InDisplayOrder(tasks)) ids.push_back(task.TaskId);
    // Finished tasks come first, then open ones, and claimed ones last.
    EXPECT_EQ(ids, (std::vector{3, 5, 2, 4, 1}));
    // The progress was 9 and is cut to the target. Index 2 is still task 3, as InDisplayOrder
    // leaves the given list as it is.
    EXPECT_EQ(tasks[2].Progress, 5);
    EXPECT_EQ(tasks[2].Title, "Merge 5 stickers on the main board");
    EXPECT_EQ(DailyTaskKind::Of(MergeCore).Title(1), "Merge 1 sticker on the main board");
    EXPECT_EQ(DailyTaskKind::Of(LogInDays).Title(1), "Log in today");
    EXPECT_EQ(tasks[2].ViewState(), DailyTaskViewState::CompleteUnlocked);
    // The state is worked out at each call, so changing the flag is enough. A finished task of a
    // locked day can't be claimed.
    tasks[2].IsDayUnlocked = false;
    EXPECT_EQ(tasks[2].ViewState(), DailyTaskViewState::CompleteLocked);
    EXPECT_FALSE(tasks[2].CanClaim());
}

TEST(DailyTasksShipped, EveryDayHasTasksForEveryPlayer) {
    const std::string folder = (engine::GameLoop::ContentFolder() / "config/settings").string();
    const auto config =
        frame::FromJson<DailyTasksConfig>(config::ShippedDefaults(folder).Value(DailyTasksConfig::ConfigKey));
    const auto chests = frame::FromJson<economy::ChestsConfig>(
        config::ShippedDefaults(folder).Value(economy::ChestsConfig::ConfigKey));
    const auto levels = frame::FromJson<content::LevelsConfiguration>(
        config::ShippedDefaults((engine::GameLoop::ContentFolder() / "config/documents").string())
            .Value(content::LevelsConfiguration::DocumentKey));
    // With an empty list the loops below would pass without checking anything.
    ASSERT_FALSE(config.Configurations.empty());
    for (const auto& configuration : config.Configurations) {
        // With a single difficulty there would be no neighbour to move to.
        EXPECT_GT(configuration.Difficulties.size(), 1u);
        for (const auto& difficulty : configuration.Difficulties) {
            const auto* chest = chests.TryGetChestConfig(difficulty.ChestId);
            // Leaves the test if the id is unknown, since the pointer is used in the next line.
            ASSERT_TRUE(chest) << difficulty.ChestId;
            EXPECT_EQ(chest->SkinName(), "pinata_chest") << "nobody would hit it";
            EXPECT_EQ(difficulty.CycleProgress.MainPayout.Id, "pinata_chest") << "which pays that chest";
            // Above 100 percent a reward would need more points than the whole total.
            for (const auto& reward : difficulty.CycleProgress.Rewards)
                EXPECT_LE(reward.ProgressPercentage, 100);
            for (const auto& day : difficulty.Days) {
                // Counts the tasks that need neither an event nor a delivery book and so can be
                // offered whatever the calendar holds.
                int always = 0;
                for (const auto& task : day.Tasks) {
                    const auto& kind = DailyTaskKind::Of(task.Type);
                    EXPECT_TRUE(task.TargetValue > 0 && task.ProgressPoints > 0 && task.Reward.Amount > 0)
                        << task.Id;
                    const bool isForDeliveries = kind.Takes == DailyTaskKind::Stock::DeliveryBooks;
                    if (isForDeliveries) {
                        // The target must stay below the number of books. With 8 books a target of
                        // 8 would be possible only until the first is completed.
                        EXPECT_LT(task.TargetValue, int(levels.DeliveryInfos.size()))
                            << task.Id << " is gone with the first book";
                    }
                    always += kind.Events.empty() && !isForDeliveries;
                }
                // Even without any event or delivery there must be enough tasks to fill the day.
                EXPECT_GE(always, configuration.TasksCountPerDay);
            }
        }
    }
}

}  // namespace
}  // namespace events
