/*
 * Tests the balances of the currencies: where the first value comes from, what can be paid, and
 * who hears of a change. A repository reads and writes the preferences, tells its subscribers and
 * reports to analytics, so the tests compare the stored numbers, the order of the events and what
 * was sent.
 */
#include "economy/world.h"

namespace economy {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class CurrencyTest : public EconomyTest {
  protected:
    CurrencyTest() {
        // Two entries name the same currency and the first one counts, so gems begin with 50 and
        // not 9. Soft has no entry and begins with 0.
        currencies.Initialize(
            {{{CurrencyType::Hard, "gem", "hard", 50}, {CurrencyType::Hard, "other", "", 9}}});
    }
    MultiCurrencyStorage currencies{analytics};
    CurrencyRepository& gems = currencies.Get(CurrencyType::Hard);
    CurrencyRepository& soft = currencies.Get(CurrencyType::Soft);
};

TEST_F(CurrencyTest, ANewPlayerHasTheConfiguredBalanceOrTheOneOfTheirSegment) {
    EXPECT_EQ(gems.CurrencyCount(), 50);
    EXPECT_EQ(soft.CurrencyCount(), 0);
    // The configured balance is only a default and isn't stored. That is why 120 can still be set
    // as the initial value, while the 10 after it finds a stored balance and is refused.
    EXPECT_FALSE(engine::Preferences::Has("CurrencyHard"));
    EXPECT_TRUE(CurrencyRepository::TrySetInitialValue(CurrencyType::Hard, 120));
    EXPECT_FALSE(CurrencyRepository::TrySetInitialValue(CurrencyType::Hard, 10));
    EXPECT_EQ(gems.CurrencyCount(), 120);
    gems.Reset();
    EXPECT_EQ(gems.CurrencyCount(), 50);
}

TEST_F(CurrencyTest, WhatIsEnough) {
    struct {
        // The edge cases: an empty balance isn't enough even for a price of 0, and a negative
        // price is refused, or paying it would add money.
        int balance, price;
        bool isEnough;
    } rows[] = {{0, 0, false}, {5, 5, true}, {5, 6, false}, {5, 0, true}, {5, -5, false}, {-3, -5, false}};
    for (auto row : rows) {
        // Brings the balance to the wanted value by adding the difference, which may be negative:
        // from 50 to 0 it adds -50.
        gems.AddCurrency(row.balance - gems.CurrencyCount());
        EXPECT_EQ(gems.IsEnough(row.price), row.isEnough) << row.balance << " for " << row.price;
        EXPECT_EQ(gems.TryTakeCurrency(row.price), row.isEnough);
        EXPECT_EQ(gems.CurrencyCount(), row.isEnough ? row.balance - row.price : row.balance);
    }
}

TEST_F(CurrencyTest, SpendingIsStoredToldAndCounted) {
    auto spent = gems.CurrencySpent.Subscribe([&](int amount) {
        // The total must already include this payment when the subscribers are told.
        EXPECT_EQ(gems.SpentCount(), amount);
        story.push_back("spent " + std::to_string(amount));
    });
    auto decreased = gems.CurrencyDecreased.Subscribe([&] { story.push_back("decreased"); });
    auto increased = gems.CurrencyIncreased.Subscribe([&] { story.push_back("increased"); });

    EXPECT_TRUE(gems.TryTakeCurrency(3, CurrencyPlacements::ResetCooldown));
    EXPECT_THAT(story, ElementsAre("spent 3", "decreased"));
    EXPECT_EQ(engine::Preferences::GetInt("CurrencyHard"), 47);
    EXPECT_EQ(engine::Preferences::GetInt("CurrencySpentHard"), 3);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0], testing::AllOf(HasSubstr("reset_cooldown"), HasSubstr("gem")));

    soft.AddCurrency(5, "somewhere");
    gems.AddCurrency(5);
    EXPECT_EQ(sent.size(), 1u) << "no event for currencies that analytics doesn't follow, or without a place";
    EXPECT_THAT(story, ElementsAre("spent 3", "decreased", "increased"));
}

TEST_F(CurrencyTest, AReloadKeepsBalancesAndListeners) {
    int heard = 0;
    auto connection = gems.CurrencyIncreased.Subscribe([&] { ++heard; });
    gems.AddCurrency(1);
    // The new default of 500 must not replace a balance that is stored: 50 + 1 + 1 = 52. The
    // subscription and the reference taken before the reload go on working too.
    currencies.Initialize({{{CurrencyType::Hard, "gem", "hard", 500}}});
    currencies.Get(CurrencyType::Hard).AddCurrency(1);
    EXPECT_EQ(heard, 2);
    EXPECT_EQ(gems.CurrencyCount(), 52);
}

}  // namespace
}  // namespace economy
