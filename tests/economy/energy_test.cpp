/*
 * Checks how an energy service fills, spends and stores its amounts, and how long infinite energy
 * lasts when the clock or the network's time is wrong. The fixture starts the service from a fixed
 * configuration, and the tests then move a simulated clock, either in small ticks as during play
 * or in one leap between a pause and an unpause. Calling Initialize again on the same service
 * stands for a new start of the game, since it goes on from what was stored.
 */
#include "config/remote_time_service.h"
#include "economy/world.h"
#include "engine/enum_values.h"
#include "frame/app_events.h"
#include "frame/time_calculates.h"

namespace economy {
namespace {

using enum EnergyType;
using testing::ElementsAre;

class EnergyTest : public EconomyTest {
  protected:
    EnergyTest() { energy.Initialize(Config()); }
    static EnergyServiceConfig Config() {
        // Base starts at 100 and gains 10 every 120 seconds. Blue starts at 40 and has no period,
        // so time adds nothing to it.
        return {{{Base, 100, 100, 120, 10, "base", "energy", "energy"}, {Blue, 100, 40, 0, 0, "blue"}}};
    }
    // Adds the difference, which may be negative, and so also reaches values above the maximum,
    // such as 140.
    void Set(int value) { energy.Add(Base, value - energy.GetEnergy(Base)); }
    // Steps of a sixteenth of a second are exact in binary, so 60 seconds are 960 ticks without
    // rounding drift. The clock moves before each tick, so that the tick sees the new time.
    void PassInGame(double seconds) {
        for (double left = seconds; left > 0; left -= 0.0625) {
            Pass(0.0625);
            energy.Tick();
        }
    }
    // No tick runs in between, so a gain can only come from the pause and unpause events.
    void Away(double seconds) {
        frame::AppEvents::OnPause().Raise();
        Pass(seconds);
        frame::AppEvents::OnUnPause().Raise();
    }

    EnergyService energy{analytics, [this](const std::string& placement) { story.push_back(placement); }};
};

TEST_F(EnergyTest, RefillsByTimeUpToTheMaximum) {
    Set(85);
    PassInGame(60);
    EXPECT_FLOAT_EQ(energy.GetSecondsUntilAddEnergy(Base), 60);
    PassInGame(60);
    EXPECT_EQ(energy.GetEnergy(Base), 95);
    // A whole step would lead to 105, so the gain is cut at 100.
    PassInGame(120);
    EXPECT_EQ(energy.GetEnergy(Base), 100);
    PassInGame(50);
    EXPECT_FLOAT_EQ(energy.GetSecondsUntilAddEnergy(Base), 120) << "stands still while full";
    Set(140);
    PassInGame(130);
    EXPECT_EQ(energy.GetEnergy(Base), 140) << "a surplus stays";
}

TEST_F(EnergyTest, RefillsForTheTimeAway) {
    auto connection = energy.EnergyIncreasedAfterExit.Subscribe(
        [&](EnergyType type) { story.push_back(engine::ToText(type)); });
    // 250 seconds hold two whole steps of 120, so 50 becomes 70. The 10 seconds left over don't
    // count in the next row, where 119 more would complete a step. 4e9 seconds don't fit a 32-bit
    // integer and must still end at 100.
    struct {
        int before;
        double seconds;
        int after;
    } rows[] = {{50, 250, 70}, {50, 119, 50}, {95, 120000, 100}, {0, 4e9, 100}, {130, 250, 130}};
    for (auto row : rows) {
        Set(row.before);
        Away(row.seconds);
        EXPECT_EQ(energy.GetEnergy(Base), row.after) << row.before << " after " << row.seconds;
    }
    // Only the first, third and fourth rows gain something; the other two raise no event.
    EXPECT_THAT(story, ElementsAre("Base", "Base", "Base"));
    EXPECT_EQ(energy.GetEnergy(Blue), 40);
}

TEST_F(EnergyTest, AnEnergyWithoutAPeriodNeverRefills) {
    int events = 0;
    auto connection = energy.EnergyIncreased.Subscribe([&](EnergyType) { ++events; });
    PassInGame(10);
    Away(1000);
    EXPECT_EQ(energy.GetEnergy(Blue), 40);
    EXPECT_EQ(events, 0);
    EXPECT_TRUE(std::isinf(energy.GetSecondsForFullRefillEnergy(Blue)));
    Set(50);
    // 50 are missing: five steps of 10, at 120 seconds each.
    EXPECT_FLOAT_EQ(energy.GetSecondsForFullRefillEnergy(Base), 600);
}

TEST_F(EnergyTest, SpendingTakesWhatIsThereAndOffersMore) {
    int spent = 0;
    auto connection = energy.EnergySpent.Subscribe([&](EnergyType, int amount) { spent = amount; });
    Set(8);
    energy.Minus(Base, 5);
    EXPECT_TRUE(story.empty());
    EXPECT_FALSE(energy.IsEnough(Base, 5));
    // Only 3 are left, so 3 are taken and reported instead of 5.
    energy.Minus(Base, 5);
    EXPECT_EQ(spent, 3);
    EXPECT_EQ(energy.GetEnergy(Base), 0);
    EXPECT_THAT(story, ElementsAre("not_enough_energy_base"));
}

TEST_F(EnergyTest, InfiniteEnergyCostsNothingUntilItEnds) {
    Set(10);
    energy.IncreaseInfinityDuration(Base, 3600);
    EXPECT_FALSE(energy.IsInfinity(Base)) << "from the next second on";
    Pass(1);
    EXPECT_TRUE(energy.IsInfinity(Base));
    energy.Minus(Base, 10);
    EXPECT_EQ(energy.GetEnergy(Base), 10);
    EXPECT_TRUE(energy.IsEnough(Base, 1000));
    // Extends what is running: 3600 + 3600, less the second that has passed, is 7199.
    energy.IncreaseInfinityDuration(Base, 3600);
    EXPECT_NEAR(energy.GetInfinityDuration(Base), 7199, 1);

    energy.Initialize(Config());
    EXPECT_TRUE(energy.IsInfinity(Base)) << "stored";
    Pass(7199);
    EXPECT_FALSE(energy.IsInfinity(Base));
    energy.IncreaseInfinityDuration(Base, 100);
    Pass(1);
    // A reset ends the infinite energy as well as restoring the amount.
    energy.ResetEnergy(Base);
    EXPECT_FALSE(energy.IsInfinity(Base));
    EXPECT_EQ(energy.GetEnergy(Base), 100);
}

TEST_F(EnergyTest, AnAbsenceIsPaidOnce) {
    Set(10);
    Away(250);
    EXPECT_EQ(energy.GetEnergy(Base), 30);
    // Killed and started again, time after time.
    for (int i = 0; i < 3; ++i) energy.Initialize(Config());
    EXPECT_EQ(energy.GetEnergy(Base), 30);
}

TEST_F(EnergyTest, KillingTheGamePaysNoTimeThatWasPlayed) {
    Away(1);
    // These 6000 seconds lie between the last pause and the new start. Counted as an absence, they
    // would fill the 96 up to 100.
    PassInGame(6000);
    energy.Minus(Base, 4);
    energy.Initialize(Config());
    EXPECT_EQ(energy.GetEnergy(Base), 96) << "it was full until now";
    Set(20);
    // Play has already added five steps, from 20 to 70; paying the same time again at the start
    // would give more.
    PassInGame(600);
    energy.Initialize(Config());
    EXPECT_EQ(energy.GetEnergy(Base), 70) << "refilled while playing";
}

TEST_F(EnergyTest, InfiniteEnergyEndsOnceWhateverTheClockSays) {
    const auto now = frame::TimeUtils::NowTime();
    energy.IncreaseInfinityDuration(Base, 600);
    PassInGame(601);
    EXPECT_FALSE(energy.IsInfinity(Base));
    // The clock stands within the 600 seconds again, but the period has already ended.
    StartAt(now.AddSeconds(5));
    energy.Tick();
    EXPECT_FALSE(energy.IsInfinity(Base)) << "a clock turned back revives nothing";

    StartAt(now.AddDays(3));
    // The end is stored under a clock three days ahead. Once the clock is back, the 600 seconds
    // must still last 600, not three days more.
    energy.IncreaseInfinityDuration(Base, 600);
    StartAt(now);
    PassInGame(2);
    EXPECT_TRUE(energy.IsInfinity(Base)) << "bought under a clock that went ahead";
    PassInGame(600);
    EXPECT_FALSE(energy.IsInfinity(Base));
}

TEST_F(EnergyTest, AWrongClockWithoutANetworkEndsNoInfiniteEnergy) {
    auto& network = frame::AllServices::Container().RegisterSingle<frame::IRemoteTimeService>(
        std::make_unique<config::RemoteTimeService>());
    ASSERT_FALSE(network.IsLastTryUpdateTimeSuccess());
    const auto now = frame::TimeUtils::NowTime();
    energy.IncreaseInfinityDuration(Base, 3600);
    energy.IncreaseInfinityDuration(Base, 3600);
    for (const int days : {1, -1, 400, -400}) {
        StartAt(now.AddDays(days));
        energy.Initialize(Config());
        PassInGame(2);
        // A clock that is ahead has passed the end, so nothing is infinite for the moment. That
        // must not use up what is stored.
        EXPECT_EQ(energy.IsInfinity(Base), days < 0);
        StartAt(now.AddSeconds(60));
        energy.Initialize(Config());
        PassInGame(1);
        // Each round returns to the same moment, a minute after the grant, so the rest is the same
        // whatever wrong date came before.
        EXPECT_NEAR(energy.GetInfinityDuration(Base), 7200 - 61, 1) << "after " << days << " days";
    }
}

TEST_F(EnergyTest, WhatIsGivenUnderAWrongClockAddsToTheTimeThatWasLeft) {
    frame::AllServices::Container().RegisterSingle<frame::IRemoteTimeService>(
        std::make_unique<config::RemoteTimeService>());
    auto now = frame::TimeUtils::NowTime();
    for (const int days : {0, 1, -1, 400, -400}) {
        SCOPED_TRACE(days);
        energy.ResetEnergy(Base);
        energy.IncreaseInfinityDuration(Base, 3600);
        StartAt(now.AddDays(days));
        energy.Initialize(Config());
        PassInGame(2);
        for (int i = 0; i < 2; ++i) energy.IncreaseInfinityDuration(Base, 600);
        PassInGame(2);
        EXPECT_TRUE(energy.IsInfinity(Base));
        // Each round begins where the right clock of the last one stood. Both grants add to the
        // first even if the wrong clock had passed its end: 3600 + 1200 - 60 is 4740.
        StartAt(now = now.AddSeconds(60));
        energy.Initialize(Config());
        PassInGame(1);
        EXPECT_NEAR(energy.GetInfinityDuration(Base), 3600 + 2 * 600 - 60, 2);
    }
}

TEST_F(EnergyTest, WhatIsGivenWithoutTheNetworksTimeLastsItsWholeLength) {
    auto& network = frame::AllServices::Container().RegisterSingle<frame::IRemoteTimeService>(
        std::make_unique<config::RemoteTimeService>(frame::TimeUtils::Now()));
    auto start = [&](bool isOnline) {
        if (!isOnline)
            network.TryHideTime();
        else if (!frame::IsTimeTrusted())
            network.Initialize({});
        energy.Initialize(Config());
    };
    constexpr int Hour = 3600, Day = 24 * Hour;
    for (const int lead : {-30 * Day, -Hour, 0, Hour, Day, 30 * Day})
        for (const int earlier : {0, 5 * Hour}) {
            SCOPED_TRACE(testing::Message() << lead << ", " << earlier);
            // Without this, the rest of the previous combination would add to the next one.
            engine::Preferences::DeleteAll();
            start(true);
            if (earlier > 0) energy.IncreaseInfinityDuration(Base, float(earlier));
            const frame::TimeSave now = frame::TimeUtils::NowTime();
            StartAt(now.AddSeconds(lead));
            start(false);
            for (int i = 0; i < 2; ++i) energy.IncreaseInfinityDuration(Base, 600);
            PassInGame(300);
            EXPECT_TRUE(energy.IsInfinity(Base));
            frame::TimeCalculates::SaveLeaveTime();
            for (int i = 0; i < 2; ++i) {
                start(true);
                PassInGame(1);
                // 1200 were given offline and 300 played, which leaves 900 on top of the earlier
                // grant. The second start shows that the correction is made only once.
                EXPECT_NEAR(energy.GetInfinityDuration(Base), earlier + 900, 3);
            }
        }

    energy.ResetEnergy(Base);
    network.TryHideTime();
    energy.IncreaseInfinityDuration(Base, 600);
    PassInGame(601);
    start(true);
    PassInGame(1);
    EXPECT_FALSE(energy.IsInfinity(Base)) << "it was used up";
}

TEST_F(EnergyTest, ATypeThatIsConfiguredTwiceChangesNothing) {
    Set(30);
    auto config = Config();
    // Base now occurs twice. The call that throws must leave the running amounts as they were.
    config.Energies.push_back(config.Energies[0]);
    EXPECT_THROW(energy.Initialize(config), std::invalid_argument);
    EXPECT_EQ(energy.GetEnergy(Base), 30);
    EXPECT_THROW(energy.GetEnergy(Special), std::out_of_range);
}

}  // namespace
}  // namespace economy
