#include "game/life_killed.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "game/life.h"

TEST(KilledLife, WhateverThePhoneEndsNothingIsLost) {
    const bool isLong = std::getenv("STICKERLOOM_LONG");
    const test::TemporaryFolder folder;
    test::Life life({.seed = 4,
                     .days = isLong ? 10 : 1,
                     .secondsPerVisit = isLong ? 60.0f : 5.0f,
                     .isNewcomer = false,
                     .folder = folder.Path()});
    life.Live();
    test::KilledLives killed(
        {.life = folder.Path(), .count = isLong ? 1000 : 4, .processes = isLong ? 4 : 2});
    killed.Try();
    EXPECT_GE(killed.Kills(), isLong ? 2000 : 8);
    EXPECT_THAT(killed.Failures(), testing::IsEmpty());
}
