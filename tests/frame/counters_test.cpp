/*
 * Tests counters, gaps, timers and lookups against a clock that moves on request. StartAt jumps to
 * a date as a restarted game would see it, Pass lets seconds go by, and Frames runs the scene that
 * drives TimeSaveTimer. CustomTimer is ticked by hand instead. Much of the code checks edges:
 * midnight, exactly reached limits, clocks set back, and listeners that change or destroy their
 * timer.
 */
#include "frame/counters.h"
#include "clock.h"
#include "frame/data_collection.h"
#include "frame/moments.h"
#include "frame/timers.h"

namespace frame {
namespace {

using Counters = ClockTest;

TEST_F(Counters, TempIntClimbsAndFallsBackAtMidnight) {
    TempInt price({10, 20, 30}, "price");
    std::vector<int> seen;
    for (int i = 0; i < 4; ++i) {
        seen.push_back(price.GetValue());
        price.Increase();
    }
    // The value stays at the last step, although the stored count climbs on to 4.
    EXPECT_EQ(seen, (std::vector{10, 20, 30, 30}));
    EXPECT_EQ(engine::Preferences::GetInt("IncreaseCount_price"), 4);
    EXPECT_EQ(engine::Preferences::GetString("LastIncreaseTime_price"), "\"2025/3/7/12/0/0\"");

    StartAt({2025, 3, 8, 0, 0, 1});
    // The increase itself must notice the new day: the count restarts and becomes 1, which gives
    // 20. Carried on from 4, it would give 30.
    price.Increase();
    EXPECT_EQ(price.GetValue(), 20) << "yesterday's count must not come along";
}

TEST_F(Counters, AdLimits) {
    RewardAdLimit limit(3, "hints");
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(limit.IsAvailable());
        limit.Increase();
    }
    EXPECT_FALSE(limit.IsAvailable());
    // A new object with the same name finds the count of the first one.
    EXPECT_FALSE(RewardAdLimit(3, "hints").IsAvailable()) << "stored";
    StartAt({2025, 3, 8, 0, 0, 1});
    // Reading is enough to drop yesterday's count, without an increase in between.
    EXPECT_EQ(limit.IncreaseCount(), 0);

    // A negative limit means unlimited and isn't counted, while zero switches the advertisement
    // off.
    RewardAdLimit unlimited(-1, "revive");
    unlimited.Increase();
    EXPECT_TRUE(unlimited.IsUnlimited() && unlimited.IsEnabled());
    EXPECT_EQ(unlimited.IncreaseCount(), 0);
    EXPECT_FALSE(RewardAdLimit(0, "off").IsEnabled());

    int most = -1;
    // The limit is asked for through a callback, so it can change during play. The view made while
    // it was -1 uses up the later limit of 1.
    EnergyRewardAdLimit energy("energy", [&most] { return most; });
    energy.Increase();
    EXPECT_TRUE(energy.IsUnlimited());
    most = 1;
    EXPECT_FALSE(energy.IsAvailable()) << "views count while there is no limit";
}

TEST_F(Counters, GapsBetweenOccurrences) {
    // The flag decides the first answer when nothing is stored yet: pass at once, or wait.
    GapWrapper ready("ready", true), waiting("waiting", false);
    EXPECT_TRUE(ready.IsGapTestPassed(600));
    EXPECT_FALSE(waiting.IsGapTestPassed(600));
    ready.UpdateGapSave();
    Pass(600);
    // The gap must be exceeded, so exactly 600 seconds fail and 601 pass.
    EXPECT_FALSE(ready.IsGapTestPassed(600));
    Pass(1);
    EXPECT_TRUE(ready.IsGapTestPassed(600));
    // Refused 601 seconds after its first test, but passed at 1201: starting with a wait takes
    // longer than the gap alone.
    EXPECT_FALSE(waiting.IsGapTestPassed(600));
    Pass(600);
    EXPECT_TRUE(waiting.IsGapTestPassed(600));

    engine::Preferences::SetString("ready", "broken");
    EXPECT_FALSE(ready.IsGapTestPassed(600)) << "unreadable counts as now";
    EXPECT_GT(Errors(), 0);
}

TEST_F(Counters, AClockThatWasAheadSilencesNothing) {
    const LastTime shown("shown");
    EXPECT_GT(shown.SecondsAgo(), 1e9) << "never";
    const SavedTimeSaveWrapper sent("sent"), gapEnd("gap_end");
    const GapWrapper pass("pass", true), offer("offer", false);

    // Everything is stored while the clock is a year ahead, so that the moments lie in the future
    // once it is set back.
    StartAt({2026, 3, 7, 12, 0, 0});
    shown.SetNow();
    pass.UpdateGapSave();
    EXPECT_FALSE(offer.IsGapTestPassed(600));
    sent = TimeUtils::NowTime();
    gapEnd = TimeUtils::NowTime().AddSeconds(600);
    Pass(7);
    EXPECT_EQ(shown.SecondsAgo(), 7);
    // Seven seconds have passed, yet the stored start still reads 12:00:00 and the end 12:10.
    EXPECT_EQ(ReadStart(sent).Second, 0);
    EXPECT_EQ(ReadEnd(gapEnd, 600).Minute, 10);

    // Moments that are now a year ahead can't be waited for. The last showing counts as never, the
    // start reads as now, and the end is at most one full wait away.
    StartAt({2025, 3, 7, 12, 0, 0});
    EXPECT_GT(shown.SecondsAgo(), 1e9);
    EXPECT_TRUE(pass.IsGapTestPassed(600));
    EXPECT_FALSE(offer.IsGapTestPassed(600));
    EXPECT_EQ(ReadStart(sent), TimeUtils::NowTime());
    EXPECT_EQ(ReadEnd(gapEnd, 600), TimeUtils::NowTime().AddSeconds(600));
    Pass(1201);
    // It is 12:20:01 by now and the end still reads 12:10. If it were worked out anew at each
    // reading, it would keep moving away.
    EXPECT_EQ(ReadEnd(gapEnd, 600).Minute, 10) << "the wait goes on from there";
    EXPECT_TRUE(offer.IsGapTestPassed(600));
    // It was this clock that went wrong.
    StartAt({2026, 3, 7, 12, 0, 30});
    // With the clock ahead again the original moments return, so reading them under the earlier
    // clock must not have overwritten them.
    EXPECT_EQ(ReadStart(sent), (TimeSave{2026, 3, 7, 12}));
    EXPECT_EQ(ReadEnd(gapEnd, 600), (TimeSave{2026, 3, 7, 12, 10}));
}

// Success is checked against the number of attempts done. With three allowed, needing two stops
// after two, needing four gives up after three, and zero allowed makes no attempt.
TEST(TryCounter, StopsAtTheFirstSuccess) {
    for (const auto& [count, needed, tries] :
         std::initializer_list<std::array<int, 3>>{{3, 2, 2}, {3, 3, 3}, {3, 4, 3}, {0, 1, 0}}) {
        int done = 0;
        EXPECT_EQ(TryCounter::TryCount(
                      count, [&] { return done == needed; }, [&] { ++done; }),
                  tries == needed);
        EXPECT_EQ(done, tries);
    }
}

TEST(CustomTimer, EndsInTheTickThatReachesZero) {
    CustomTimer timer;
    int ticks = 0, ends = 0;
    timer.OnTick.SubscribeForever([&] { ++ticks; });
    timer.OnEnd = [&] { ++ends; };
    timer.Tick(1);
    EXPECT_EQ(ticks, 0) << "not started";

    // Even a timer of zero length waits for its first tick to end, so Start doesn't call OnEnd on
    // its caller.
    timer.Start(0);
    EXPECT_EQ(ends, 0);
    timer.Tick(0);
    EXPECT_EQ(ticks, 1);
    EXPECT_EQ(ends, 1);

    timer.Start(2);
    timer.SetPause(true);
    timer.Tick(5);
    timer.SetPause(false);
    timer.Tick(0.5f);
    // The five seconds under pause don't count. Half a second of two is gone, and 1.5 / 2 leaves
    // 0.75.
    EXPECT_FLOAT_EQ(timer.TimePercent(), 0.75f);
    timer.Break();
    timer.Tick(5);
    EXPECT_EQ(ends, 1);
    timer.Restart();
    EXPECT_EQ(timer.CurrentTime(), 2);

    // The listeners run before the timer decides whether it is over, so time added in the last
    // tick keeps it going.
    auto more = timer.OnTick.Subscribe([&] { timer.SetTime(3); });
    timer.Tick(2);
    EXPECT_TRUE(timer.TimerStarted()) << "a listener gave it more time";
}

// A TimeSaveTimer runs on a component, and an empty one will do.
class Clockwork : public engine::Component {};

using TimeSaveTimers = ClockTest;

TEST_F(TimeSaveTimers, TickEveryPeriodUntilTheEnd) {
    auto& runner = Scene().AddChild("runner").Add<Clockwork>();
    TimeSaveTimer timer(runner, 1);
    timer.OnTick.SubscribeForever([this] { story.push_back("tick"); });
    timer.OnStart.SubscribeForever([this] { story.push_back("start"); });
    timer.OnEnd.SubscribeForever([this] { story.push_back("end"); });
    auto seconds = [this](int count) { Frames(count * 10); };

    timer.Start(TimeUtils::NowTime());
    // The first tick comes from Start itself and precedes the start event, so a display is filled
    // before anyone hears of the start.
    EXPECT_THAT(story, testing::ElementsAre("tick", "start"));
    seconds(2);
    EXPECT_THAT(story, testing::ElementsAre("tick", "start", "tick", "end"));

    story.clear();
    timer.Start(TimeUtils::NowTime().AddSeconds(3));
    timer.SetPause(true);
    // The pause lasts beyond the end three seconds away. Nothing is reported until the timer is
    // resumed.
    seconds(5);
    EXPECT_THAT(story, testing::ElementsAre("tick", "start"));
    timer.SetPause(false);
    seconds(2);
    EXPECT_EQ(story.back(), "end");
    EXPECT_FALSE(timer.TimerStarted());

    timer.Start(TimeUtils::NowTime().AddSeconds(-1));
    EXPECT_FALSE(timer.TimerStarted()) << "would end before it starts";
    EXPECT_EQ(Errors(), 1);
}

TEST_F(TimeSaveTimers, MayBeBrokenOffByTheirOwnTick) {
    auto& runner = Scene().AddChild("runner").Add<Clockwork>();
    TimeSaveTimer timer(runner, 1);
    int ticks = 0, ends = 0;
    timer.OnTick.SubscribeForever([&] {
        // Start makes the first tick, so this breaks off in the first one driven by frames. The
        // end that was due must then stay away.
        if (++ticks == 2) timer.Break();
    });
    timer.OnEnd.SubscribeForever([&] { ++ends; });
    timer.Start(TimeUtils::NowTime());
    Frames(40);
    EXPECT_EQ(ticks, 2);
    EXPECT_EQ(ends, 0);
}

TEST_F(Counters, AListenerMayDestroyItsTimer) {
    auto timer = std::make_unique<CustomTimer>();
    // The timer is destroyed inside its own Tick, which must therefore not touch its members after
    // calling the listeners.
    timer->OnTick.SubscribeForever([&] { timer.reset(); });
    timer->Start(1);
    timer->Tick(2);
    EXPECT_EQ(timer, nullptr);

    struct Clockwork : engine::Component {};
    // The runner starts inactive: the timer may be started, but ticks only once the node is
    // switched on.
    auto& runner = Scene().AddChild("runner", false).Add<Clockwork>();
    auto watch = std::make_unique<TimeSaveTimer>(runner, 0.1f);
    int ticks = 0;
    watch->OnTick.SubscribeForever([&] {
        if (++ticks == 3) watch.reset();
    });
    watch->Start(TimeUtils::NowTime().AddSeconds(100));
    Frames(10);
    EXPECT_EQ(ticks, 0);
    runner.GetNode().SetActive(true);
    EXPECT_EQ(ticks, 1) << "begins with its runner";
    Frames(40);
    EXPECT_EQ(ticks, 3);
}

struct Race {
    std::string Id;
    int Prize = 0;
    RECORD(Id, Prize)
};

// A lookup with a default falls back to the first entry, so it gives null just for an empty
// collection. TryGetById reports an unknown id as null.
TEST(DataCollection, AlwaysHasAnAnswer) {
    auto races = FromJson<DataCollection<Race>>(
        R"({"_dataArray":[{"Id":"a","Prize":1},{"Id":"b","Prize":2},{"Id":"b","Prize":3}]})");
    EXPECT_EQ(races.GetByIdOrDefault("b")->Prize, 3) << "the later of two";
    EXPECT_EQ(races.GetByIdOrDefault("c")->Prize, 1);
    EXPECT_EQ(races.TryGetById("c"), nullptr);
    EXPECT_EQ(DataCollection<Race>().GetByIdOrDefault("a"), nullptr);
}

}  // namespace
}  // namespace frame
