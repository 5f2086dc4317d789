#include "economy/rewards/ad_break_pop_up.h"
#include "game/fruit_event.h"
#include "game/fruit_player.h"
#include "minigame/leaderboard/leaderboard_view.h"
#include "minigame/pop_ups/buy_booster_pop_up.h"

using namespace engine;
using namespace minigame;

namespace {

/// The seconds in which a full box is about to end the run.
class FruitLastMoments : public FruitEvent {
  protected:
    bool IsFull() {
        return Game().Box().IsNoSpace() && std::ranges::any_of(Game().Fruits(), [](const auto* fruit) {
                   return fruit->GetNode().Position().y - fruit->TargetWorldSize() / 2 >=
                          BoxWrapper::MaxTopLine;
               });
    }
    /// Until the box has been full for so long without a break.
    void Fill(float seconds) {
        Random random(5);
        test::FruitPlayer finger(player->game, random, true);
        ASSERT_TRUE(player->game.WaitFor(
            [&] {
                if (!IsFull() && Game().Hand().IsReadyToDrop()) finger.Tap();
                return !player->game.WaitFor([this] { return !IsFull(); }, seconds);
            },
            300));
        ASSERT_FALSE(Game().IsLose());
    }
};

TEST_F(FruitLastMoments, DontPassWhileAnAdIsAnnounced) {
    Start();
    Fill(2.5f);
    bool hasCome = false;
    frame::Service<frame::IPopUpService>().GetPopUp<economy::AdBreakPopUp>().Show(true,
                                                                                  [&] { hasCome = true; });
    ASSERT_TRUE(player->game.WaitFor([&] { return hasCome; }));
    EXPECT_FALSE(Game().IsLose()) << "no tap could have saved the run";
}

TEST_F(FruitLastMoments, WaitBehindEveryWindow) {
    Start();
    Fill(2.5f);
    Balance(economy::CurrencyType::Destroy)
        .TryTakeCurrency(Balance(economy::CurrencyType::Destroy).CurrencyCount());
    TapBooster(economy::CurrencyType::Destroy);
    player->game.Seconds(8);
    ASSERT_TRUE(PopUp<BuyBoosterPopUp>().IsOpen());
    EXPECT_FALSE(Game().IsLose()) << "the bomb could still save the run";
    PopUp<BuyBoosterPopUp>().HidePopUp();
    EXPECT_TRUE(player->game.WaitFor([this] { return Game().IsLose() || !IsFull(); }, 6));
}

TEST_F(FruitLastMoments, BeginAnewAfterAShuffle) {
    Start();
    Random random(5);
    test::FruitPlayer finger(player->game, random, true);
    auto& leaderboard = PopUp<LeaderboardView>();
    // Plays until the box has been full for so long, or the run is lost. Returns how long it was full.
    auto play = [&](double seconds, bool isHeaped) {
        double since = Time::Now();
        while (!Game().IsLose() && Time::Now() - since < seconds) {
            if ((isHeaped || !IsFull()) && Game().Hand().IsReadyToDrop()) finger.Tap();
            player->game.Frames(1);
            // A tap on a high heap may hit the button of the leaderboard.
            if (leaderboard.IsOpen()) leaderboard.HidePopUp();
            if (!IsFull()) since = Time::Now();
        }
        return Time::Now() - since;
    };
    // A heap is still one when it has been shaken.
    play(4.5, true);
    ASSERT_FALSE(Game().IsLose());
    TapBooster(economy::CurrencyType::Shuffle);
    ASSERT_TRUE(player->game.WaitFor([this] { return Game().Hand().IsReadyToDrop(); }));
    EXPECT_GT(play(9, false), 4.8);
}

TEST_F(FruitLastMoments, ABombThatComesTooLateCostsNoScore) {
    Start();
    for (float x : {-2.f, 0.f, 2.f}) DropAt(x);
    player->game.Seconds(1);
    ScoreWrapper().UpdateCurrentValue(500);
    TapBooster(economy::CurrencyType::Destroy);
    bool isUsed = false;
    const auto using_ = Scene().OnDestroyBoosterUsed.Subscribe([&isUsed] { isUsed = true; });
    Input::PointerDown(1, test::Player::Where(*Game().Fruits()[0]));
    ASSERT_TRUE(player->game.WaitFor([&isUsed] { return isUsed; }, 1));
    // The run ends in the very next frame.
    Game().Lose();
    player->game.Frames(2);
    EXPECT_EQ(ScoreWrapper().CurrentValue(), 500);
    EXPECT_FALSE(frame::SavedStringWrapper(StickerEnginFallStickersEvent::SaveKey).IsHasSaves())
        << "a lost run leaves no box";
}

}  // namespace
