/*
 * Plays a short simulated life and expects it to end without errors, then checks that the watcher
 * for covered buttons reports one when it should. The second test drives the game itself, first
 * with nothing in the way and then with a panel laid over a button.
 */
#include "game/life.h"

#include <gtest/gtest.h>

#include "core/core_pop_up.h"
#include "game/life_diary.h"
#include "game/life_reach.h"
#include "game/player.h"

/// The long one is played by bench/life.
TEST(Life, TheFirstDaysBringNoErrorsAndLoseNothing) {
    test::Life life({.seed = 4, .days = 3, .secondsPerVisit = 20, .isNewcomer = false});
    life.Live();
    EXPECT_TRUE(life.Errors().empty()) << life.Report();
    EXPECT_GE(life.Visits(), 3);
    EXPECT_TRUE(life.Seen().contains("state stickerbook")) << "no book was finished\n" << life.Report();
}

TEST(Life, AButtonThatIsHalfCoveredForLongerThanAMomentIsReported) {
    test::TemporaryFolder data;
    test::Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.CloseWindows());
    test::Diary diary;
    test::Reach reach(diary);
    auto look = [&] {
        // Reach complains only about a button that is covered at two checks in a row, and skips
        // checks less than half a second apart, hence two looks after 0.6 seconds each.
        for (int i = 0; i < 2; ++i) {
            player.game.Seconds(0.6f);
            reach.Look();
        }
    };
    look();
    EXPECT_TRUE(diary.errors.empty()) << diary.errors.front();
    std::vector<ui::ScaleButton*> buttons;
    player.Scene().GetNode().GetInChildren<core::CorePopUp>()->GetNode().CollectInChildren(buttons);
    engine::Node* button = &buttons.back()->GetNode();
    auto& cover =
        ui::AddPanel(*button->Parent(), engine::Place::Center({}, button->Size()), ui::Theme::Pill())
            .GetNode();
    // The panel is as large as the button, and its middle goes to the button's right edge, so
    // about half stays free, less than the three quarters that Reach asks for.
    const engine::Box rect = button->WorldRect();
    cover.SetWorldPosition({rect.max.x, rect.Center().y});
    look();
    ASSERT_EQ(diary.errors.size(), 1u);
    EXPECT_NE(diary.errors[0].find("hard to tap"), std::string::npos) << diary.errors[0];
}
