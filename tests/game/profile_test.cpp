/*
 * Plays the profile window and the window of a new level on a running board. The first test
 * changes name and icon, ends the game and starts a second player on the same folder, who must
 * find them again. The second test follows the timing of the level window: two quick taps, a short
 * opening, then the flight of the rewards and the close.
 */
#include <gtest/gtest.h>

#include "economy/rewards/currency_pop_up.h"
#include "engine/system.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"
#include "profile/level_up_pop_up.h"
#include "profile/player_profile_pop_up.h"
#include "profile/player_profile_views.h"

namespace test {
namespace {

using namespace engine;
using profile::PlayerProfilePopUp;

TEST(Profile, ThePlayerChoosesNameAndLooks) {
    TemporaryFolder data;
    // Asks for the service on each call, so no reference is carried from the first player to the
    // second.
    auto playerInfo = []() -> profile::PlayerInfoProvider& {
        return frame::Service<profile::IPlayerInfoProvider>();
    };
    // Declared outside the block, whose end closes the first game before the second one opens the
    // same folder.
    std::string id;
    {
        Player player(data);
        ASSERT_TRUE(player.Start());
        auto* badge = player.Scene().GetNode().GetInChildren<profile::PlayerProfileView>();
        ASSERT_TRUE(badge);
        playerInfo().AddStars(90);
        player.game.Picture("badge");
        player.game.Tap(badge->GetNode());
        player.game.Seconds(1);
        auto& popUp = frame::Service<frame::IPopUpService>().GetPopUp<PlayerProfilePopUp>();
        ASSERT_TRUE(popUp.IsOpen());
        player.game.Picture("profile");
        // Counts only the check marks that are active; hidden ones are collected from the tree
        // too.
        auto ticks = [&popUp] {
            std::vector<Picture*> pictures;
            popUp.GetNode().CollectInChildren(pictures);
            return std::ranges::count_if(pictures, [](const auto* picture) {
                return picture->GetSprite() == Sprites::Get("check") && picture->GetNode().IsActive();
            });
        };
        const auto before = ticks();
        playerInfo().MarkUncollectedRewardsCollected();
        // Closed and opened again so that the window shows the new state of the rewards.
        popUp.HidePopUp();
        player.game.Seconds(1);
        player.game.Tap(badge->GetNode());
        player.game.Seconds(1);
        EXPECT_GT(ticks(), before) << "rewards that wait for the next book aren't taken yet";

        player.game.Tap(*popUp.GetNode().GetInChildren<TextField>()->GetNode().Parent()->Find("Name"));
        // What is typed takes the place of the first name, also after a letter that can't be drawn.
        Input::Type("\U00013000");
        player.game.Frames(2);
        // The markup is dropped and only the text around it stays, so the name becomes Marigold.
        Input::Type("Mari<size=900>gold");
        player.game.Frames(2);
        Input::Press(Key::Enter);
        player.game.Frames(2);
        EXPECT_EQ(playerInfo().Name(), "Marigold");

        const auto icons = playerInfo().AvailableIcons();
        std::vector<Picture*> pictures;
        popUp.GetNode().CollectInChildren(pictures);
        for (Picture* picture : pictures)
            if (picture->GetSprite() == icons[2]) player.game.Tap(picture->GetNode());
        player.game.Seconds(0.5f);
        EXPECT_EQ(playerInfo().Icon(), icons[2]);
        player.game.Picture("profile_changed");
        id = playerInfo().Id();
    }
    Player player(data);
    ASSERT_TRUE(player.Start());
    EXPECT_EQ(playerInfo().Name(), "Marigold");
    EXPECT_EQ(playerInfo().Icon(), playerInfo().AvailableIcons()[2]);
    EXPECT_EQ(playerInfo().Id(), id);
}

TEST(Profile, TheStarOpensForTheRewardsOfANewLevel) {
    TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    auto& popUps = frame::Service<frame::IPopUpService>();
    auto& levelUp = popUps.GetPopUp<profile::LevelUpPopUp>();
    auto& rewards = popUps.GetPopUp<economy::CurrencyPopUp>();
    // Runs twice, to show that the window works again after it has closed.
    for (int level : {2, 3}) {
        levelUp.ShowPopUp(level, {{economy::IAPPayoutType::hard_curr, 5}}, "player_profile");
        player.game.Seconds(0.8f);
        player.game.Picture("level_up");
        // The second tap follows at once and must not bring the rewards forward: after three waits
        // of 0.15 seconds, 0.45 in all, they still aren't flying.
        player.game.TapAt({540, 900});
        player.game.TapAt({540, 900});
        for (int i = 0; i < 3; ++i) {
            player.game.Seconds(0.15f);
            player.game.Picture(fmt::format("level_up_{}", i));
        }
        EXPECT_FALSE(rewards.IsRewardAnimationActive());
        // Each wait has its own limit and begins where the last one ended, so the whole sequence
        // may take 1 + 1 + 5 = 7 seconds.
        EXPECT_TRUE(player.game.WaitFor([&] { return rewards.IsRewardAnimationActive(); }, 1));
        EXPECT_TRUE(player.game.WaitFor([&] { return !levelUp.IsOpen(); }, 1));
        EXPECT_TRUE(player.game.WaitFor([&] { return !rewards.IsRewardAnimationActive(); }, 5));
    }
}

}  // namespace
}  // namespace test
