#include "game/life.h"

#include <gtest/gtest.h>

/// The long one is played by bench/life.
TEST(Life, TheFirstDaysBringNoErrorsAndLoseNothing) {
    test::Life life({.seed = 4, .days = 3, .secondsPerVisit = 20, .isNewcomer = false});
    life.Live();
    EXPECT_TRUE(life.Errors().empty()) << life.Report();
    EXPECT_GE(life.Visits(), 3);
    EXPECT_TRUE(life.Seen().contains("state stickerbook")) << "no book was finished\n" << life.Report();
}
