#include <cmath>
#include <fstream>

#include "economy/rewards/ad_break_pop_up.h"
#include "economy/shop/shop_view.h"
#include "frame/constants.h"
#include "game/fruit_event.h"
#include "minigame/leaderboard/leaderboard_view.h"
#include "minigame/pop_ups/revive_pop_up.h"
#include "minigame/pop_ups/your_score_pop_up.h"
#include "platform/local_ads.h"
#include "platform/vesk_core.h"
#include "services/ads/ad_service.h"

using namespace engine;
using namespace minigame;
using economy::CurrencyType;

namespace {

/// Troubles during a run: lost runs, ads, the event's end, a game that is closed.
class FruitTroubles : public FruitEvent {
  protected:
    void Fill(int drops = 5) {
        for (int i = 0; i < drops; ++i) DropAt(std::sin(float(i) * 2.1f) * 2.3f);
        player->game.Seconds(1);
    }
    void CloseAd() {
        constexpr Vec2 Cross{984, 1814};
        player->game.TapAt(Cross);
    }
    void ExpectPlayable() {
        ASSERT_TRUE(player->game.WaitFor([this] { return Game().Hand().IsReadyToDrop(); }, 3));
        DropAt(0);
        player->game.Seconds(0.1f);
        EXPECT_FALSE(Game().Fruits().empty());
    }
};

TEST_F(FruitTroubles, NoAdComesOverAWindowOrIntoTheLesson) {
    Start();
    for (int i = 0; i < 3; ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
    frame::Service<services::IAdService>().ResetGap();
    auto& popUps = frame::Service<frame::IPopUpService>();
    auto& adBreak = popUps.GetPopUp<economy::AdBreakPopUp>();
    auto& shop = popUps.GetPopUp<economy::ShopView>();
    int merges = 0;
    auto merged = Scene().OnMerge.Subscribe([&merges] { ++merges; });
    auto drop = [this] { DropAt(0), player->game.Seconds(0.5f); };
    for (int i = 0; i < 5; ++i) drop();
    Scene().OnMerge.Raise();  // It depends on luck whether two have met by now.
    EXPECT_FALSE(adBreak.IsOpen()) << "a finger still shows how to play";

    merges = 0;
    for (int i = 0; i < 30 && merges == 0; ++i) {
        DropAt(0);
        shop.ShowPopUp();
        player->game.Seconds(2);
        EXPECT_FALSE(adBreak.IsOpen());
        shop.HidePopUp();
        player->game.Seconds(0.5f);
    }
    EXPECT_GT(merges, 0) << "fruits merge behind the shop, too";

    for (int i = 0; i < 30 && !adBreak.IsOpen(); ++i) drop();
    EXPECT_TRUE(adBreak.IsOpen());
}

TEST_F(FruitTroubles, NothingHappensBehindAnAd) {
    Start();
    DropAt(0);
    ASSERT_TRUE(player->game.WaitFor([this] { return !Game().Fruits().empty(); }));
    std::string heard;
    auto pause = GameLoop::Paused().Subscribe([&](bool isPaused) { heard += isPaused ? "pause " : "back "; });
    const board::Sticker& fruit = *Game().Fruits()[0];
    frame::Service<services::IAdService>().ForceShowInterstitialVideo();
    player->game.Frames(1);
    const Vec2 place = fruit.GetNode().WorldPosition();
    const double now = Time::Now();
    player->game.Seconds(9);
    player->game.Picture("fruit_behind_ad");
    EXPECT_EQ(fruit.GetNode().WorldPosition(), place) << "it hangs in the air";
    EXPECT_EQ(Time::Now(), now);
    EXPECT_EQ(heard, "pause ");
    // A player who leaves the ad and comes back still sees the ad.
    player->game.Loop().SetPaused(true);
    player->game.Loop().SetPaused(false);
    EXPECT_EQ(heard, "pause ");
    CloseAd();
    EXPECT_EQ(heard, "pause back ");
    player->game.Seconds(2);
    EXPECT_LT(fruit.GetNode().WorldPosition().y, place.y - 0.1f);
}

TEST_F(FruitTroubles, ABoosterThatComesTooLateIsKept) {
    Start();
    Fill();
    auto& bombs = Balance(CurrencyType::Destroy);
    bombs.TryTakeCurrency(bombs.CurrencyCount());
    TapBooster(CurrencyType::Destroy);
    player->game.Seconds(0.5f);
    ASSERT_TRUE(player->game.Tap("Free"));
    player->game.Seconds(6);
    Scene().ForceLose();
    CloseAd();
    EXPECT_EQ(bombs.CurrencyCount(), 1);
    EXPECT_FALSE(Game().Hand().IsDestroyActivated());
    player->game.Seconds(1);
    ASSERT_TRUE(PopUp<RevivePopUp>().IsOpen());
    ASSERT_TRUE(player->game.Tap("<sprite=hard_curr> 50"));
    player->game.Seconds(1);
    ExpectPlayable();
}

TEST_F(FruitTroubles, OnlyWhoOpensTheLeaderboardHearsThatItFailed) {
    std::ofstream(data.Path() / "platform.json") << R"({"Leaderboards": {"Fails": true}})";
    platform::SetVeskCore(nullptr);  // The next one reads the file.
    Start();
    constexpr char Message[] = "Error while load leaderboard";
    EXPECT_FALSE(player->game.IsSeen(Message));
    PopUp<LeaderboardView>().ShowPopUp();
    player->game.Seconds(1);
    EXPECT_TRUE(player->game.IsSeen(Message));
    player->game.Picture("fruit_leaderboard_failed");
}

TEST_F(FruitTroubles, ARunThatIsLostBehindAWindowEndsWhenThatIsClosed) {
    Start();
    Fill();
    auto& ranking = PopUp<LeaderboardView>();
    ranking.ShowPopUp();
    player->game.Seconds(1);
    Scene().ForceLose();
    player->game.Seconds(2);
    EXPECT_FALSE(PopUp<RevivePopUp>().IsOpen());
    ranking.HidePopUp();
    player->game.Seconds(1);
    EXPECT_TRUE(PopUp<RevivePopUp>().IsOpen());
}

TEST_F(FruitTroubles, ABombWithoutAFruitLeftIsGivenBack) {
    Start();
    Fill();
    auto& bombs = Balance(CurrencyType::Destroy);
    const int had = bombs.CurrencyCount();
    TapBooster(CurrencyType::Destroy);
    ASSERT_TRUE(Game().Hand().IsDestroyActivated());
    const auto fruits = Game().Fruits();
    fruits[0]->DestroySticker();
    player->game.Frames(2);
    player->game.Picture("fruit_bomb_marks");
    EXPECT_TRUE(Game().Hand().IsDestroyActivated());
    for (size_t i = 1; i < fruits.size(); ++i) fruits[i]->DestroySticker();
    player->game.Frames(2);
    EXPECT_FALSE(Game().Hand().IsDestroyActivated());
    EXPECT_EQ(bombs.CurrencyCount(), had);
    ExpectPlayable();
}

TEST_F(FruitTroubles, TheEventEndsWhileTheBombAims) {
    secondsLeft = 25;
    Start();
    Fill();
    TapBooster(CurrencyType::Destroy);
    const int had = Balance(CurrencyType::Destroy).CurrencyCount();
    ASSERT_TRUE(
        player->game.WaitFor([] { return !Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>(); }, 40));
    EXPECT_TRUE(player->Start()) << "the main board is there again";
    EXPECT_EQ(Balance(CurrencyType::Destroy).CurrencyCount(), had);
}

/// The game is closed so many seconds after the booster's button was tapped.
TEST_F(FruitTroubles, ABoosterIsTakenWithWhatItDid) {
    for (const auto& [type, seconds, taken] : {std::tuple(CurrencyType::Destroy, 2.0f, 0),
                                               {CurrencyType::Shuffle, 0.6f, 0},
                                               {CurrencyType::Shuffle, 3.0f, 1},
                                               {CurrencyType::Shuffle, 7.0f, 1}}) {
        SCOPED_TRACE(seconds);
        Start();
        Fill();
        const int had = Balance(type).CurrencyCount();
        TapBooster(type);
        player->game.Seconds(seconds);
        Start();
        EXPECT_EQ(Balance(type).CurrencyCount(), had - taken);
        Balance(type).AddCurrency(1);
        ExpectPlayable();
    }
}

TEST_F(FruitTroubles, AnotherRunBeginsWithItsOwnBoxAndScore) {
    Start();
    Fill();
    player->game.Seconds(3);  // What still rolls may merge.
    const size_t lay = Game().Fruits().size();
    ScoreWrapper().UpdateCurrentValue(500);
    run = "run_2";
    Start();
    EXPECT_TRUE(Game().Fruits().empty());
    // A clock that was ahead for a moment takes nothing.
    run = "run_1";
    Start();
    EXPECT_EQ(Game().Fruits().size(), lay);
    EXPECT_EQ(ScoreWrapper().CurrentValue(), 500);
    run = "run_2";
    Start();
    DropAt(0);
    player->game.Frames(2);
    EXPECT_EQ(ScoreWrapper().CurrentValue(), 0);
    EXPECT_EQ(ScoreWrapper().PreviousMaxValue(), 500);
}

TEST_F(FruitTroubles, ASecondChanceNeedsNoScene) {
    Start();
    Fill(30);
    player->game.Seconds(4);  // What still rolls may merge.
    const size_t high = Game().GetStickerUpperPos(BoxWrapper::UpperPosition).size(),
                 lay = Game().Fruits().size() - high;
    ASSERT_GT(lay, 3u);
    const int score = ScoreWrapper().CurrentValue();
    ASSERT_GT(score, 0);
    Scene().ForceLose();
    player->game.Seconds(0.7f);
    // An ad whose reward comes late, as some do.
    std::function<void(platform::LocalAds::End)> end;
    const auto drawing = std::exchange(platform::LocalAds::Screen.Show,
                                       [&end](const platform::LocalAds::TestAd& ad) { end = ad.Ended; });
    ASSERT_TRUE(player->game.Tap("Free"));
    ASSERT_TRUE(end);
    Scene().BackButtonClicked.Raise();
    ASSERT_TRUE(player->Start());
    end(platform::LocalAds::End::Watched);
    platform::LocalAds::Screen.Show = drawing;
    Start();
    EXPECT_EQ(Game().Fruits().size(), lay) << "only the high ones go";
    EXPECT_EQ(ScoreWrapper().CurrentValue(), score);
    ExpectPlayable();
    EXPECT_GE(ScoreWrapper().CurrentValue(), score);
    Scene().ForceLose();
    player->game.Seconds(0.7f);
    EXPECT_FALSE(PopUp<RevivePopUp>().IsOpen()) << "one revive a run";
}

TEST_F(FruitTroubles, ARewardThatComesAfterThePlayerGaveUpStillSavesTheRun) {
    Start();
    Fill();
    Scene().ForceLose();
    player->game.Seconds(1.5f);
    std::function<void(platform::LocalAds::End)> end;
    const auto drawing = std::exchange(platform::LocalAds::Screen.Show,
                                       [&end](const platform::LocalAds::TestAd& ad) { end = ad.Ended; });
    ASSERT_TRUE(player->game.Tap("Free"));
    platform::LocalAds::Screen.Show = drawing;
    PopUp<RevivePopUp>().Close();
    player->game.Seconds(0.5f);
    ASSERT_TRUE(PopUp<YourScorePopUp>().IsOpen());
    end(platform::LocalAds::End::Watched);
    player->game.Seconds(1);
    EXPECT_FALSE(PopUp<YourScorePopUp>().IsOpen());
    ExpectPlayable();
}

TEST_F(FruitTroubles, NoSecondChanceIsSoldInTheEventsLastMinute) {
    for (const double left : {75, 50}) {
        SCOPED_TRACE(left);
        secondsLeft = left;
        run = "run_" + std::to_string(int(left));
        Start();
        Fill();
        Scene().ForceLose();
        player->game.Seconds(1);
        EXPECT_EQ(PopUp<RevivePopUp>().IsOpen(), left > 60);
        EXPECT_TRUE(player->game.WaitFor([this] { return PopUp<YourScorePopUp>().IsOpen(); }, 15));
        player->game.Seconds(1);
        EXPECT_FALSE(PopUp<RevivePopUp>().IsOpen());
    }
}

}  // namespace
