#include "game/fruit_event.h"
#include "support/where_is.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "config/network_monitor.h"
#include "core/tutorials/battle_pass_tutor.h"
#include "engine/canvas.h"
#include "live/battle_pass_offer.h"
#include "live/battle_pass_view.h"
#include "live/event_views.h"
#include "minigame/leaderboard/leaderboard_view.h"
#include "minigame/pass_bar.h"
#include "minigame/pop_ups/buy_booster_pop_up.h"
#include "minigame/pop_ups/revive_pop_up.h"
#include "minigame/pop_ups/your_score_pop_up.h"
#include "support/served_settings.h"
#include "ui/ads.h"

using namespace engine;
using namespace minigame;

TEST_F(FruitEvent, IsPlayedLostRevivedAndBegunAnew) {
    Start();
    player->game.Picture("fruit_start");
    for (int i = 0; i < 30; ++i) DropAt(std::sin(float(i) * 2.1f) * 2.3f);
    player->game.Seconds(1);
    player->game.Picture("fruit_play");
    Scene().ForceLose();
    player->game.Seconds(2);  // The stars of the last merges land first.
    player->game.Picture("fruit_revive");

    auto& gems = frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    const int had = gems.CurrencyCount();
    ASSERT_TRUE(player->game.Tap("<sprite=hard_curr> 50"));
    EXPECT_EQ(gems.CurrencyCount(), had - 50);
    player->game.Seconds(2);
    EXPECT_FALSE(PopUp<RevivePopUp>().IsOpen() || Game().IsLose());
    DropAt(0);
    player->game.Seconds(1);

    const int score = ScoreWrapper().CurrentValue();
    Scene().ForceLose();
    player->game.Seconds(2);
    ASSERT_TRUE(PopUp<YourScorePopUp>().IsOpen()) << "one revive a run";
    EXPECT_TRUE(player->game.IsSeen("New record!"));
    player->game.Picture("fruit_score");
    ASSERT_TRUE(player->game.Tap("Ranking"));
    player->game.Seconds(8);
    player->game.Picture("fruit_ranking");
    PopUp<LeaderboardView>().HidePopUp();
    player->game.Seconds(0.5f);
    ASSERT_TRUE(player->game.Tap("Try again"));
    player->game.Seconds(0.7f);
    player->game.Picture("fruit_lose");
    ASSERT_TRUE(player->game.Tap("Start again"));
    player->game.Seconds(2);
    EXPECT_TRUE(Game().Fruits().empty());
    EXPECT_TRUE(Game().Hand().IsReadyToDrop());
    EXPECT_EQ(ScoreWrapper().CurrentValue(), 0);
    EXPECT_EQ(ScoreWrapper().PreviousMaxValue(), score);

    Scene().ForceLose();
    player->game.Seconds(2);
    EXPECT_TRUE(PopUp<RevivePopUp>().IsOpen()) << "the next run has its own revive";
}

TEST_F(FruitEvent, BoostersAreSpentOrBought) {
    Start();
    auto& storage = frame::Service<economy::IMultiCurrencyStorage>();
    auto& bombs = storage.Get(economy::CurrencyType::Destroy);
    auto& gems = storage.Get(economy::CurrencyType::Hard);
    const int had = bombs.CurrencyCount();
    TapBooster(economy::CurrencyType::Destroy);
    EXPECT_EQ(bombs.CurrencyCount(), had) << "an empty box needs none";

    for (float x : {-2.f, 0.f, 2.f}) DropAt(x);
    player->game.Seconds(2);
    const size_t lay = Game().Fruits().size();
    TapBooster(economy::CurrencyType::Destroy);
    EXPECT_TRUE(Game().Hand().IsDestroyActivated());
    player->game.Seconds(0.3f);
    player->game.Picture("fruit_bomb");
    player->game.TapAt(View::WorldToScreen(Game().Box().Arena().ToWorld({0, 0.5f})));
    EXPECT_TRUE(Game().Hand().IsDestroyActivated()) << "there was no fruit";
    EXPECT_EQ(bombs.CurrencyCount(), had);
    player->game.TapAt(test::Player::Where(*Game().Fruits()[0]));
    EXPECT_EQ(Game().Fruits().size(), lay - 1);
    EXPECT_EQ(bombs.CurrencyCount(), had - 1);
    player->game.Seconds(0.5f);
    EXPECT_TRUE(Game().Hand().IsReadyToDrop());

    bombs.TryTakeCurrency(bombs.CurrencyCount());
    gems.AddCurrency(100);
    const int gemsBefore = gems.CurrencyCount();
    TapBooster(economy::CurrencyType::Destroy);
    player->game.Seconds(0.5f);
    player->game.Picture("fruit_buy");
    ASSERT_TRUE(PopUp<BuyBoosterPopUp>().IsOpen());
    player->game.Tap("<sprite=hard_curr> 20");
    EXPECT_EQ(gems.CurrencyCount(), gemsBefore - 20);
    EXPECT_EQ(bombs.CurrencyCount(), 1);
    ASSERT_TRUE(Game().Hand().IsDestroyActivated());
    Scene().ForceLose();
    EXPECT_FALSE(Game().Hand().IsDestroyActivated()) << "the end of the run ends the aiming";
    EXPECT_EQ(bombs.CurrencyCount(), 1) << "it has destroyed nothing";
    player->game.Seconds(1);
    player->game.Tap("<sprite=hard_curr> 50");
    player->game.Seconds(1);

    for (int i = 0; i < 14; ++i) DropAt(std::sin(float(i) * 2.1f) * 2.3f);
    player->game.Seconds(1);
    TapBooster(economy::CurrencyType::Shuffle);
    for (int i = 0; i < 10; ++i) {
        player->game.Seconds(0.4f);
        player->game.Picture("fruit_shuffle_" + std::to_string(i));
    }
    const engine::Box inside = Game().Board().Area();
    for (const board::Sticker* fruit : Game().Fruits())
        EXPECT_TRUE(inside.Contains(fruit->GetNode().WorldPosition()));
    player->game.Seconds(2);

    auto& shuffles = storage.Get(economy::CurrencyType::Shuffle);
    shuffles.TryTakeCurrency(shuffles.CurrencyCount());
    TapBooster(economy::CurrencyType::Shuffle);
    player->game.Seconds(0.5f);
    ASSERT_TRUE(PopUp<BuyBoosterPopUp>().IsOpen());
    for (board::Sticker* fruit : std::vector(Game().Fruits())) fruit->DestroySticker();
    player->game.Tap("<sprite=hard_curr> 20");
    EXPECT_EQ(shuffles.CurrencyCount(), 1) << "with nothing left to shuffle it is kept";
}

TEST_F(FruitEvent, FastFingersPayForNothingThatTheyHaveNotSeen) {
    Start();
    for (float x : {-2.f, 0.f, 2.f}) DropAt(x);
    player->game.Seconds(2);
    auto& bombs = Balance(economy::CurrencyType::Destroy);
    auto& gems = Balance(economy::CurrencyType::Hard);
    bombs.TryTakeCurrency(bombs.CurrencyCount());
    gems.AddCurrency(200);

    // A fruit lies where the bomb's price was.
    TapBooster(economy::CurrencyType::Destroy);
    player->game.Seconds(1);
    const Vec2 place = test::WhereIs("<sprite=hard_curr> 20");
    const auto tap = [&] {
        // It may have merged with another one meanwhile.
        Game().Fruits().front()->GetNode().SetWorldPosition(View::ScreenToWorld(place));
        player->game.TapAt(place);
    };
    for (int fast = 0; fast < 8; ++fast) tap();
    EXPECT_EQ(bombs.CurrencyCount(), 1);
    ASSERT_TRUE(Game().Hand().IsDestroyActivated());
    player->game.Seconds(0.5f);
    tap();
    EXPECT_EQ(bombs.CurrencyCount(), 0) << "now it was meant";
    player->game.Seconds(2);

    // The run is lost while the player taps on, just where the offer will be.
    const int had = gems.CurrencyCount();
    const Vec2 revive{350, 670};
    Scene().ForceLose();
    for (int fast = 0; fast < 30; ++fast) player->game.TapAt(revive);
    EXPECT_TRUE(PopUp<RevivePopUp>().IsOpen());
    EXPECT_EQ(gems.CurrencyCount(), had);
    EXPECT_LT(glm::distance(test::WhereIs("<sprite=hard_curr> 50"), revive), 100);
    player->game.Seconds(0.5f);
    player->game.TapAt(revive);
    EXPECT_EQ(gems.CurrencyCount(), had - 50);
    player->game.Seconds(2);

    auto& ticket = frame::Service<frame::IPopUpService>().GetPopUp<live::BattlePassOfferPopUp>();
    const Vec2 bar = View::WorldToScreen(PopUp<PassBar>().GetNode().WorldRect().Center());
    for (int fast = 0; fast < 12; ++fast) player->game.TapAt(bar);
    EXPECT_TRUE(PopUp<live::BattlePassView>().IsOpen());
    EXPECT_FALSE(ticket.IsOpen());
}

TEST_F(FruitEvent, ATapThatComesTooSoonLeavesNothingBehind) {
    Start();
    DropAt(1);
    const float x = Game().Box().HolderX();
    player->game.TapAt(View::WorldToScreen(Game().Box().Arena().ToWorld({-2, 0})));
    ASSERT_FALSE(Game().Hand().IsReadyToDrop());
    ASSERT_TRUE(player->game.WaitFor([this] { return Game().Hand().IsReadyToDrop(); }, 2));
    // A finger at the top of the screen begins no drag.
    const Vec2 top = View::WorldToScreen({-1.5f, View::World().max.y - 1.9f});
    Input::PointerDown(1, top);
    player->game.Frames(3);
    EXPECT_EQ(Game().Box().HolderX(), x);
    Input::PointerUp(1);
    player->game.Seconds(0.5f);

    const Node& line = Game().Box().GetNode().GetInChildren<TrajectoryLine>()->GetNode();
    DropAt(0);
    TapBooster(economy::CurrencyType::Destroy);
    player->game.Seconds(1);
    ASSERT_TRUE(Game().Hand().IsDestroyActivated());
    EXPECT_FALSE(line.IsActive()) << "nothing hangs in the holder";
}

TEST_F(FruitEvent, WhoLeavesFindsEverythingAgain) {
    Start();
    for (float x : {-2.f, 0.f, 2.f, -1.f, 1.f}) DropAt(x);
    player->game.Seconds(3);
    const size_t lay = Game().Fruits().size();
    const int hand = Game().Hand().PickedObject()->Sticker().CurrentStageIndex();
    Scene().BackButtonClicked.Raise();
    ASSERT_TRUE(player->Start()) << "back on the main board";
    Start();
    EXPECT_EQ(Game().Fruits().size(), lay);
    EXPECT_EQ(Game().Hand().PickedObject()->Sticker().CurrentStageIndex(), hand);
}

TEST_F(FruitEvent, TheFirstRewardIsTaughtAtOnceAndNeverLocksALostRun) {
    Start();
    frame::SavedIntWrapper("battle_pass_tutor_end") = 0;
    FallStickersEventRepository("fruit_basket", event->Id()).AddStars(30);
    for (int i = 0; i < 30 && !core::BattlePassTutor::IsTutorEnd(); ++i) DropAt(0);
    ASSERT_TRUE(core::BattlePassTutor::IsTutorEnd()) << "a merge opened a level of the pass";
    player->game.Seconds(1.5f);
    player->game.Picture("fruit_pass_tutor");
    Scene().ForceLose();
    player->game.Seconds(2);
    ASSERT_TRUE(player->game.Tap("<sprite=hard_curr> 50"));
    player->game.Seconds(2);
    EXPECT_FALSE(Game().IsLose());
}

TEST_F(FruitEvent, ThePassIsTaughtAfterALostRunToo) {
    Start();
    Scene().ForceLose();
    player->game.Seconds(2);
    ASSERT_TRUE(player->game.Tap("<sprite=hard_curr> 50"));
    player->game.Seconds(2);
    frame::SavedIntWrapper("battle_pass_tutor_end") = 0;
    FallStickersEventRepository("fruit_basket", event->Id()).AddStars(30);
    for (int i = 0; i < 30 && !core::BattlePassTutor::IsTutorEnd(); ++i) DropAt(0);
    EXPECT_TRUE(core::BattlePassTutor::IsTutorEnd());
}

TEST_F(FruitEvent, TheHandOfThePassLessonStaysAboveTheBanner) {
    player.emplace(data);
    ASSERT_TRUE(player->Start());
    for (int i = 0; i < 3; ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
    Start();
    player->CloseWindows(1);
    frame::SavedIntWrapper("battle_pass_tutor_end") = 0;
    FallStickersEventRepository("fruit_basket", event->Id()).AddStars(30);
    for (int i = 0; i < 30 && !core::BattlePassTutor::IsTutorEnd(); ++i) DropAt(0);
    player->game.Seconds(1.5f);
    player->game.Picture("fruit_pass_tutor_banner");
    const float banner = Scene().GetNode().GetInChildren<ui::BannerSetter>()->Height() * View::CanvasScale();
    ASSERT_GT(banner, 0);
    const Node* hand = Scene()
                           .GetNode()
                           .Find("BattlePassTutor")
                           ->GetInChildren<core::TutorFingerAnimator>()
                           ->GetNode()
                           .Find("Hand/Picture");
    ASSERT_TRUE(hand->IsActive());
    EXPECT_GT(hand->WorldRect().min.y, View::World().min.y + banner);
}

TEST_F(FruitEvent, StandsOnItsOwnBanner) {
    test::ServeSettings(data, R"({"AdsConfig": {"BannerConfiguration": {"_placements": [
        {"Placement": "fruit_merge_banner_show", "Preset": "true"}]}}})");
    Start();
    player->game.Picture("fruit_banner");
    EXPECT_GT(Scene().GetNode().GetInChildren<ui::BannerSetter>()->Height(), 0);
}

TEST_F(FruitEvent, EveryThemeHasItsOwnLook) {
    for (const char* theme : {"fruit_snow", "fruit_cats"}) {
        Start(theme);
        const FruitMergeSkinBundle& skin = *event->Skin();
        EXPECT_EQ(skin.TutorIcons.size(), 3);
        for (int i = 0; i < 14; ++i) DropAt(std::sin(float(i) * 2.1f) * 2.3f);
        player->game.Picture(theme);
    }
}

TEST_F(FruitEvent, AThemeThatDidNotComeIsAskedForAgain) {
    Plan();
    const std::string theme = event->Info()->SkinBundle.BundleName;
    Node& canvas = Canvas::Create(Stage::Scene(), "Views");
    auto addView = [&] { live::TryCreateEventView(event, live::EventPlace::Widget, canvas); };
    addView();
    frame::Service<content::IBundleLoader>().UnloadBundle(theme);  // as if the network were gone
    EXPECT_TRUE(event->IsCanStartEvent()) << "it can be played all the same";
    player->game.Seconds(3);
    ASSERT_TRUE(event->Skin()->TutorIcons.empty());
    addView();
    EXPECT_TRUE(event->IsCanStartEvent());
    EXPECT_TRUE(player->game.WaitFor([this] { return !event->Skin()->TutorIcons.empty(); }));
}

TEST_F(FruitEvent, WhoWaitsForItsBookBeyondItsEndIsSentHome) {
    for (const bool hasCome : {false, true}) {
        SCOPED_TRACE(hasCome);
        secondsLeft = 60;
        Enter();
        ASSERT_TRUE(WaitWithoutBook());
        Time::Advance(secondsLeft);
        if (hasCome) frame::Service<config::INetworkMonitor>().OnNetworkEnabled.Raise();
        ASSERT_TRUE(
            player->game.WaitFor([] { return !Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>(); }));
        EXPECT_TRUE(player->Start());
    }
}

TEST_F(FruitEvent, WaitsForTheNetworkWhenItsBookCannotBeHad) {
    Enter();
    ASSERT_TRUE(WaitWithoutBook());
    player->CloseWindows();
    EXPECT_FALSE(player->IsLoading());
    player->game.Picture("fruit_waiting");
    frame::Service<config::INetworkMonitor>().OnNetworkEnabled.Raise();
    EXPECT_TRUE(player->game.WaitFor([this] {
        auto* scene = Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>();
        return scene && scene->GetNode().Find("Engine") && Game().Hand().PickedObject();
    }));
}

TEST_F(FruitEvent, ClumsyFingersDoNoHarm) {
    Start();
    for (float x : {-2.f, -1.f, 0.f, 1.f, 2.f}) DropAt(x);
    player->game.Seconds(1);
    const auto at = [this](float x, float y) {
        return View::WorldToScreen(Game().Box().Arena().ToWorld({x, y}));
    };
    // Out of the window with the fruit, and a second finger that joins in.
    ASSERT_TRUE(player->game.WaitFor([this] { return Game().Hand().IsReadyToDrop(); }, 2));
    player->game.Drag(at(0, 0), at(40, 3), 6);
    Input::PointerDown(1, at(-2, 0));
    player->game.Frames(3);
    Input::PointerDown(2, at(2, 0));
    player->game.Frames(3);
    Input::PointerUp(1);
    Input::PointerUp(2);
    player->game.Seconds(1);
    const engine::Box inside = Game().Board().Area();
    for (const board::Sticker* fruit : Game().Fruits())
        EXPECT_TRUE(inside.Contains(fruit->GetNode().WorldPosition()));

    // The game is closed while the box is shaken; the same fruits lie in it afterwards.
    std::vector<BoosterCounter*> buttons;
    Scene().GetNode().CollectInChildren(buttons);
    player->game.Tap(buttons[1]->GetNode());
    player->game.Tap(buttons[1]->GetNode());
    player->game.Seconds(2.2f);
    const size_t lay = Game().Fruits().size();
    Start();
    player->game.Seconds(2);
    EXPECT_LE(Game().Fruits().size(), lay);
    EXPECT_GT(Game().Fruits().size(), 0);
    const engine::Box now = Game().Board().Area();
    for (const board::Sticker* fruit : Game().Fruits())
        EXPECT_TRUE(now.Contains(fruit->GetNode().WorldPosition()));
    EXPECT_TRUE(Game().Hand().IsReadyToDrop());

    ASSERT_TRUE(player->game.Tap("<sprite=trophy> " + std::to_string(ScoreWrapper().MaxValue())));
    EXPECT_TRUE(PopUp<LeaderboardView>().IsOpen()) << "the record leads to those of the others";
}

TEST_F(FruitEvent, TheBoxFitsATabletThatTurnsWhileItIsShaken) {
    Start();
    player->game.Turn(3 / 4.0f);
    for (int i = 0; i < 12; ++i) DropAt(std::sin(float(i) * 2.1f) * 2.3f);
    player->game.Seconds(1);
    player->game.Picture("fruit_tablet");
    std::vector<BoosterCounter*> buttons;
    Scene().GetNode().CollectInChildren(buttons);
    player->game.Tap(buttons[1]->GetNode());
    player->game.Seconds(1.6f);
    player->game.Turn(4 / 3.0f);
    player->game.Seconds(6);
    player->game.Picture("fruit_tablet_turned");
    const engine::Box box = Game().Board().Area(), seen = View::World();
    EXPECT_TRUE(seen.Contains(box.min) && seen.Contains(box.max));
    EXPECT_GT(box.Size().y, seen.Size().y * 0.4f) << "it came near again";
    for (const board::Sticker* fruit : Game().Fruits())
        EXPECT_TRUE(box.Contains(fruit->GetNode().WorldPosition()));
    const size_t lay = Game().Fruits().size();
    DropAt(0);
    player->game.Frames(2);
    EXPECT_GE(Game().Fruits().size(), lay);
    player->game.Turn(9 / 16.0f);
}

TEST_F(FruitEvent, IsReachedFromTheBoardWhileItRuns) {
    player.emplace(data);
    // A Thursday of its weeks.
    Time::ShiftDeviceClock(int64_t(frame::TimeSave(2026, 12, 17, 12).Date()) - Time::DeviceClock());
    frame::SavedIntWrapper("player_info_stars") = 100;
    ASSERT_TRUE(player->Start());
    player->CloseWindows();
    player->game.Picture("fruit_widget");

    player->Scene().BackButtonClicked.Raise();
    ASSERT_TRUE(player->game.WaitFor([&] { return player->game.IsSeen("Events"); }));
    player->game.Seconds(1);
    player->game.Tap("Events");
    player->game.Seconds(1);
    player->game.Picture("fruit_card");
    ASSERT_TRUE(player->game.Tap("Snow Day"));
    ASSERT_TRUE(player->game.WaitFor([this] {
        auto* scene = Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>();
        return scene && scene->GetNode().Find("Engine");
    }));
    player->game.Seconds(1);
    Scene().BackButtonClicked.Raise();
    ASSERT_TRUE(player->Start());
    player->CloseWindows();
    ASSERT_TRUE(player->game.Tap("<sprite=trophy> 0")) << "the best score stands on its widget";
    player->game.Seconds(4);
    player->game.Picture("fruit_how_to");
    ASSERT_TRUE(player->game.Tap("Play"));
    EXPECT_TRUE(
        player->game.WaitFor([] { return Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>(); }));
}
