#include "game/life_damage.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/life.h"

/// Thousands more are tried by bench/life --damage.
TEST(DamagedLife, WhateverIsDamagedTheBoardComes) {
    const test::TemporaryFolder folder;
    test::Life life(
        {.seed = 4, .days = 1, .secondsPerVisit = 15, .isNewcomer = false, .folder = folder.Path()});
    life.Live();
    test::DamagedLives damaged(
        {.life = folder.Path(), .count = 30, .together = 6, .processes = 2, .secondsPerVisit = 2});
    damaged.Try();
    EXPECT_EQ(damaged.Tried(), 30);
    EXPECT_THAT(damaged.Failures(), testing::IsEmpty());
}
