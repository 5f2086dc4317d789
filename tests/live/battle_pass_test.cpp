/*
 * Checks how points turn into levels of a battle pass and how its rewards open, are taken and stay
 * saved. The config does the arithmetic, while the model keeps level, ticket and taken rewards in
 * the preferences under the event's id. Several models of the same event therefore share one
 * state, which the tests use to stand for a new start of the game.
 */
#include <gtest/gtest.h>

#include "frame/clock.h"
#include "live/battle_pass.h"
#include "support/settings.h"

using namespace live;
using economy::IAPPayoutType;

namespace {

class BattlePass : public frame::ClockTest {
  protected:
    // Levels cost 10, 20 and 30 points, 60 in all. Free rewards are 1, 3, 5 and paid ones 2, 4, 6,
    // so a sum tells which were counted.
    static BattlePassConfig Config() {
        BattlePassConfig config;
        int reward = 0;
        for (int cost : {10, 20, 30}) {
            BattlePassLevelInfo level{.CountForOpen = cost};
            level.Free.Payout = {IAPPayoutType::hard_curr, ++reward, ""};
            level.Paid.Payout = {IAPPayoutType::energy, ++reward, ""};
            config.Levels.push_back(level);
        }
        return config.ForEvent("42");
    }
    static int Sum(const Payouts& payouts) {
        int sum = 0;
        for (const auto& payout : payouts) sum += payout.Amount;
        return sum;
    }
    // Declared before the model, so the settings are there when it is built.
    test::Settings settings;
    BattlePassModel pass{Config()};
};

}  // namespace

TEST_F(BattlePass, PointsMakeLevels) {
    struct Case {
        int count, level, points, cost;
        float fraction;
        const char* text;
    };
    // Of 25 points, 10 pay for the first level and 15 of 20 remain. Past the last level points
    // still count, 99 - 30 = 69, but the fraction stays at 1.
    for (const Case& c : {Case{0, 0, 0, 10, 0, "0/10"}, Case{9, 0, 9, 10, 0.9f, "9/10"},
                          Case{10, 1, 0, 20, 0, "0/20"}, Case{25, 1, 15, 20, 0.75f, "15/20"},
                          Case{60, 3, 30, 30, 1, "max"}, Case{99, 3, 69, 30, 1, "max"}}) {
        SCOPED_TRACE(c.count);
        const int level = Config().CalculateLevelNumberByCount(c.count);
        const PassProgress progress = Config().CalculateProgress(level, c.count);
        EXPECT_EQ(level, c.level);
        EXPECT_EQ(progress.Points, c.points);
        EXPECT_EQ(progress.Cost, c.cost);
        EXPECT_FLOAT_EQ(progress.Fraction, c.fraction);
        EXPECT_EQ(progress.Text(), c.text);
    }
    // Levels share the bar equally, whatever they cost: 0.66 * 3 = 1.98 gives 1 and 0.67 * 3 =
    // 2.01 gives 2.
    for (auto [part, level] : {std::pair(0.0f, 0), {0.66f, 1}, {0.67f, 2}, {1.0f, 3}})
        EXPECT_EQ(Config().CalculateLevelNumberByProgress(part), level) << part;
    EXPECT_EQ(BattlePassConfig().CalculateProgress(0, 5).Fraction, 1) << "a pass without levels is full";
}

TEST_F(BattlePass, ItsLevelNeverFalls) {
    // 35 points cover 10 + 20, so level 2 is reached; 5 points would mean level 0 and change
    // nothing.
    EXPECT_TRUE(pass.UpdateBattlePassLevelBacked(35));
    EXPECT_FALSE(pass.UpdateBattlePassLevelBacked(5));
    EXPECT_EQ(BattlePassModel(Config()).Level(), 2);
    EXPECT_EQ(engine::Preferences::GetInt("battle_pass_battle_pass_saves_42_level"), 2);
}

TEST_F(BattlePass, BuyingItOpensWhatWasReached) {
    using enum BattlePassCellState;
    // 30 points reach level 2, which opens cells 0 and 1; cells count from 0, and true means the
    // free side.
    pass.UpdateBattlePassLevelBacked(30);
    EXPECT_EQ(pass.CalculateCellState(1, true), CanCollect);
    EXPECT_EQ(pass.CalculateCellState(1, false), Closed);
    EXPECT_EQ(pass.CalculateCellState(2, true), Default);
    EXPECT_EQ(Sum(pass.CalculateUncollectedRewards()), 1 + 3);
    EXPECT_EQ(Sum(pass.CalculateUncollectedRewardsWithBattlePass()), 1 + 2 + 3 + 4);

    // Bought through another model, yet pass sees it at once.
    BattlePassModel(Config()).Purchase();
    EXPECT_EQ(pass.CalculateCellState(1, false), CanCollect);
    pass.SetRewardCollect(BattlePassModel::GetCellId(1, false));
    EXPECT_EQ(Sum(pass.CalculateUncollectedRewardsWithBattlePass()), 1 + 2 + 3);
    pass.SetAllRewardsCollected();
    EXPECT_EQ(Sum(pass.CalculateCollectedRewards()), 1 + 2 + 3 + 4);
    EXPECT_FALSE(pass.HasUncollectedRewards());
    EXPECT_FALSE(pass.IsComplete());
    pass.UpdateBattlePassLevelBacked(60);
    // The last level has just opened rewards 5 and 6; complete means reached and taken.
    EXPECT_FALSE(pass.IsComplete());
    pass.SetAllRewardsCollected();
    EXPECT_TRUE(pass.IsComplete());
}
