/*
 * Checks how the clocks follow Time::Advance, how long frames are cut, and that random numbers
 * keep their range and repeat with their seed. Frame lengths are fed in by hand, and the clocks
 * carry on from call to call, so the order of the steps matters.
 */
#include "engine/random.h"
#include "engine/world.h"

using namespace engine;

TEST_F(World, AllClocksFollowOneSource) {
    int64_t device = Time::DeviceClock();
    Time::SetScale(2);
    // Forty sixteenths make 2.5 real seconds and, at scale 2, 5 of the game. Sixteenths are exact
    // in binary, so the sums can be compared exactly.
    for (int i = 0; i < 40; ++i) Time::Advance(0.0625);
    EXPECT_EQ(Time::Delta(), 0.125f);
    EXPECT_EQ(Time::UnscaledDelta(), 0.0625f);
    EXPECT_EQ(Time::Now(), 5);
    EXPECT_EQ(Time::RealNow(), 2.5);
    EXPECT_EQ(Time::Frame(), 40);
    // The device clock counts whole seconds, so 2.5 of them show as 2 or 3.
    EXPECT_GE(Time::DeviceClock() - device, 2);
    EXPECT_LE(Time::DeviceClock() - device, 3);
    Time::ShiftDeviceClock(86400);
    EXPECT_GE(Time::DeviceClock() - device, 86402);

    // A hitch moves the game by a tenth of a second at most, the real clock by all of it.
    Time::SetScale(1);
    Time::Advance(30);
    EXPECT_FLOAT_EQ(Time::Delta(), 0.1f);
    EXPECT_EQ(Time::RealNow(), 32.5);
}

TEST_F(World, ASlowMachineKeepsPaceButAHitchIsNoLeap) {
    const auto pass = [](std::vector<double> frames) {
        const double before = Time::Now();
        for (const double seconds : frames) Time::Advance(seconds);
        return Time::Now() - before;
    };
    // These frames only get the clock used to a slow machine, after which frames of 0.2 count in
    // full.
    pass({0.2, 0.2, 0.2, 0.2});
    EXPECT_NEAR(pass({0.2, 0.2, 0.2, 0.2, 0.2}), 1, 1e-6);
    EXPECT_NEAR(pass({0.2, 5, 0.2}), 0.6, 1e-6);
    pass({1, 1, 1});
    EXPECT_NEAR(pass({1, 1}), 0.4, 1e-6) << "a fifth of a second at most";
    // One quick frame ends that state, and the next three long frames count 0.1 each again.
    pass({0.01});
    EXPECT_NEAR(pass({1, 1, 1}), 0.3, 1e-6) << "loading may take some frames";
}

TEST(Random, StaysInRangeAndRepeatsWithItsSeed) {
    Random one(7), two(7);
    bool low = false, high = false;
    for (int i = 0; i < 1000; ++i) {
        int n = one.Range(-2, 3);
        EXPECT_EQ(n, two.Range(-2, 3));
        EXPECT_TRUE(n >= -2 && n < 3);
        low |= n == -2;
        high |= n == 2;
        float f = one.Value();
        EXPECT_EQ(f, two.Value());
        EXPECT_TRUE(f >= 0 && f < 1);
    }
    EXPECT_TRUE(low && high);
    // An empty or reversed range gives its lower bound.
    EXPECT_EQ(one.Range(5, 5), 5);
    EXPECT_EQ(one.Range(5, 1), 5);
}
