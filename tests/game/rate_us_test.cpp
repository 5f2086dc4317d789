/*
 * Checks when the player is asked for stars and what an answer leaves behind in the preferences.
 * TryShowRateUs gets the number of finished levels and tells whether the window was shown; the
 * answer then goes through SetRating and Submit or the Send button.
 */
#include <gtest/gtest.h>

#include "core/pop_ups/rate_us_pop_up.h"
#include "engine/preferences.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"

using core::RateUsPopUp;
using engine::Preferences::GetInt;
using test::Player;

namespace {

// Looks the window up in the running game's services, so a player must have been started before.
RateUsPopUp& PopUp() {
    return frame::Service<frame::IPopUpService>().GetPopUp<RateUsPopUp>();
}

}  // namespace

TEST(RateUs, AsksOnceAtEachOfItsLevelsWhateverThePlayerAnswers) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    std::vector<int> shown;
    // Each number is tried twice, so a second window for the same level would show up as a
    // duplicate in the list.
    for (int level = 0; level < 30; ++level)
        for (int visit = 0; visit < 2; ++visit)
            if (PopUp().TryShowRateUs(level)) {
                shown.push_back(level);
                PopUp().SetRating(4);
                PopUp().Submit();
                player.game.Seconds(0.5f);
                EXPECT_FALSE(PopUp().IsOpen());
            }
    EXPECT_EQ(shown, (std::vector{3, 7, 15}));
    EXPECT_EQ(GetInt("rate_us_attempt"), 3);
    // Four stars count as an attempt but are not stored as a final rating.
    EXPECT_FALSE(engine::Preferences::Has("rate_us_stars"));
}

TEST(RateUs, AsksOnceForNumbersThatWereJumpedOver) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    std::vector<int> shown;
    // 8 passes both 3 and 7 but brings one question, 9 and 14 bring none, and 16 passes 15.
    for (const int level : {2, 8, 9, 14, 16, 17})
        if (PopUp().TryShowRateUs(level)) shown.push_back(level);
    EXPECT_EQ(shown, (std::vector{8, 16}));
}

TEST(RateUs, ComesAfterTheBoardAndIsOverWithFiveStars) {
    test::TemporaryFolder data;
    {
        // The first player lives only in this block, so the second one starts from what was saved,
        // with three levels complete.
        Player player(data);
        ASSERT_TRUE(player.Start());
        for (int i = 0; i < 3; ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
    }
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.game.Seconds(1);
    player.game.Picture("rate_us");
    ASSERT_TRUE(PopUp().IsOpen());
    player.game.Tap("Send");
    EXPECT_TRUE(PopUp().IsOpen()) << "a star must be chosen first";
    PopUp().SetRating(5);
    player.game.Picture("rate_us_5");
    player.game.Tap("Send");
    player.game.Seconds(0.5f);
    EXPECT_FALSE(PopUp().IsOpen());
    EXPECT_EQ(GetInt("rate_us_stars"), 5);
    // 7 is one of the asking levels, so only the stored five stars can keep the window away.
    EXPECT_FALSE(PopUp().TryShowRateUs(7));
}
