/*
 * Plays visits to the board and checks how windows that nobody asked for take turns: at most one a
 * visit, none over a window that is open, and news only while the board is free. The tests share
 * no state; each has its own folder, and a second game on that folder begins where the first one
 * stopped. Nothing moves until game time is played, so each check follows a call that lets seconds
 * or frames pass.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "content/packs/level_data_loader.h"
#include "core/deliveries/delivery_engine.h"
#include "economy/rewards/ad_break_pop_up.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "frame/constants.h"
#include "frame/game_states.h"
#include "frame/type_name.h"
#include "game/player.h"
#include "platform/vesk_core.h"
#include "profile/player_info_provider.h"
#include "ui/notice_pop_ups.h"

using test::Player;

/// A player who comes back with so many finished books.
class Turns : public testing::TestWithParam<int> {};

TEST_P(Turns, WhoeverComesToTheBoardMeetsOneWindowAndOnLaterVisitsTheOthers) {
    test::TemporaryFolder data;
    {
        // This player has to be gone before the next game opens the same folder, hence the inner
        // scope.
        Player player(data);
        ASSERT_TRUE(player.Start());
        for (int i = 0; i < GetParam(); ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
        frame::Service<profile::IPlayerInfoProvider>().AddStars(1000);
    }
    test::GameDriver game(data.Path());
    std::vector<std::string> met;
    for (int visit = 0; visit < 6; ++visit) {
        // The start of the game is the first visit; the later ones enter the state again.
        if (visit > 0) frame::GameStateMachine::Instance().Enter(frame::StateName::core);
        // Without these frames the wait below could be content with the scene of the visit before.
        game.Frames(2);
        ASSERT_TRUE(game.WaitFor([] {
            return engine::Stage::Scene().GetInChildren<core::CoreEntryPoint>() && !Player::IsLoading();
        }));
        const size_t before = met.size();
        // Twenty looks, 0.4 seconds apart, cover at least eight seconds. Closing a window makes
        // room for another, so a second one in the same visit would be caught.
        for (int i = 0; i < 20; ++i) {
            game.Seconds(0.4f);
            for (auto* window : Player::OpenWindows()) {
                met.push_back(frame::ShortTypeName(typeid(*window)));
                window->HidePopUp();
                game.Seconds(0.6f);
            }
        }
        EXPECT_LE(met.size(), before + 1) << "visit " << visit;
    }
    // With at most one window a visit, six windows in six visits mean exactly one each time.
    ASSERT_EQ(met.size(), 6u);
    EXPECT_EQ(met[0], "RateUsPopUp");
    EXPECT_EQ(met[1], "SingleOfferPopUp");
    EXPECT_GT(std::set(met.begin(), met.end()).size(), 4u) << "the tasks, the race and other events";
}
INSTANTIATE_TEST_SUITE_P(Books, Turns, testing::Values(3, 5));

TEST(UnaskedWindows, WaitUntilThePlayerHasClosedWhatIsOpen) {
    test::TemporaryFolder data;
    auto start = [&data](const frame::TimeSave& day) {
        auto player = std::make_unique<Player>(data);
        // The shift is the wanted day less the present device clock, so the second start lands on
        // its own day whatever the first one shifted. It comes before Start, which then runs on
        // that day.
        engine::Time::ShiftDeviceClock(int64_t(day.Date()) - engine::Time::DeviceClock());
        EXPECT_TRUE(player->Start());
        return player;
    };
    auto player = start({2026, 12, 4, 12});
    frame::Service<profile::IPlayerInfoProvider>().AddStars(1000);
    player->game.Seconds(1);
    player.reset();
    // The policy's date, 10 December, lies between the two starts on the 4th and the 14th.
    std::ofstream(data.Path() / "platform.json") << R"({"Publisher": {"SecondsToInitialize": 22,
        "PrivacyPolicy": "{\"Enable\": true, \"Id\": \"new\", \"Date\": \"2026-12-10\"}"}})";
    platform::SetVeskCore(nullptr);  // The next one reads the file.
    player = start({2026, 12, 14, 12});
    auto& popUps = frame::Service<frame::IPopUpService>();
    player->CloseWindows();

    popUps.GetPopUp<ui::AreYouSurePopUp>().ShowPopUp("Wait?", {});
    // While the question is open, a delivery ends and a book with an unknown bundle is requested.
    // Their windows have to queue behind it.
    engine::Stage::Scene().GetInChildren<core::DeliveryEngine>()->OnRewardsTaken.Raise();
    auto book = std::make_shared<content::LevelInfo>();
    book->BundleName = "nowhere";
    engine::RunGlobal(frame::Service<content::ILevelDataLoader>().DownloadLevels({book}, {}));
    for (int i = 0; i < 8; ++i) {
        player->game.Seconds(1);
        ASSERT_EQ(Player::OpenWindows().size(), 1u) << "second " << i;
    }

    std::set<std::string> met;
    // BeginVisit grants a new turn without leaving the board. Other windows may come in between,
    // so only the three names are looked for.
    for (int i = 0; i < 20; ++i) {
        const auto open = Player::OpenWindows();
        ASSERT_LE(open.size(), 1u);
        for (auto* window : open) {
            met.insert(frame::ShortTypeName(typeid(*window)));
            window->HidePopUp();
        }
        ui::BeginVisit();
        player->game.Seconds(0.6f);
    }
    for (const char* name : {"NoInternetPopUp", "DeliveryInfoPopUp", "PrivacyPolicyUpdateUI"})
        EXPECT_TRUE(met.contains(name)) << name;
    platform::SetVeskCore(nullptr);
}

TEST(UnaskedWindows, AnOfferThatMissedItsBreakWaitsForAnotherVisit) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    int shown = 0;
    // Counts its calls and answers true, as an offer that did open.
    auto offer = [&shown] { return ++shown > 0; };
    auto& window = frame::Service<frame::IPopUpService>().GetPopUp<ui::AreYouSurePopUp>();
    auto lookAtWindow = [&](float seconds) {
        window.ShowPopUp("Wait?", {});
        ui::OfferInBreak("offer", offer);
        player.game.Seconds(seconds);
        EXPECT_EQ(shown, 0);
        window.HidePopUp();
        player.game.Seconds(1);
    };
    // With the turns used up, only a break can bring the offer.
    ui::EndTurns();
    // After 5 seconds the offer still follows the closed window, after 20 it has missed its
    // moment. The limit itself is not pinned down.
    lookAtWindow(5);
    EXPECT_EQ(std::exchange(shown, 0), 1);
    lookAtWindow(20);
    EXPECT_EQ(shown, 0);
    ui::BeginVisit();
    player.game.Seconds(1);
    EXPECT_EQ(shown, 1);
}

TEST(UnaskedWindows, NothingElseOpensWhileAnAdIsAnnounced) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    frame::Service<economy::IEnergyService>().Minus(economy::EnergyType::Base, 70);
    auto& popUps = frame::Service<frame::IPopUpService>();
    auto& adBreak = popUps.GetPopUp<economy::AdBreakPopUp>();
    auto canBuyEnergy = [&] {
        player.game.Seconds(1);
        // The tap has to land in both cases, so a false result means that the window was held
        // back.
        EXPECT_TRUE(player.game.Tap("30/50"));
        player.game.Seconds(0.5f);
        return popUps.GetPopUp<economy::NotEnoughEnergyPopUp>().IsOpen();
    };
    adBreak.Show(true, [] {});
    EXPECT_FALSE(canBuyEnergy());
    adBreak.InterstitialFailed();
    EXPECT_TRUE(canBuyEnergy());
}

TEST(UnaskedWindows, WhatHappenedUnseenIsToldOnAFreeBoardWithoutATurn) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    ui::EndTurns();
    int told = 0;
    auto isTold = [&] {
        player.game.Seconds(1);
        return std::exchange(told, 0);
    };
    auto& window = frame::Service<frame::IPopUpService>().GetPopUp<ui::AreYouSurePopUp>();
    window.ShowPopUp("Wait?", {});
    // Both carry the same key, so they are told once: the count below is 1, not 2.
    for (int i = 0; i < 2; ++i) ui::TellOnBoard("news", [&told] { ++told; });
    EXPECT_EQ(isTold(), 0) << "a window lies over the board";
    window.HidePopUp();
    engine::Input::PointerDown(1, {540, 700});
    EXPECT_EQ(isTold(), 0) << "the player may hold a sticker";
    engine::Input::PointerUp(1);
    EXPECT_EQ(isTold(), 1);

    frame::GameStateMachine::Instance().Enter(frame::StateName::menu);
    player.game.Seconds(3);
    ui::TellOnBoard("news", [&told] { ++told; });
    EXPECT_EQ(isTold(), 0) << "the menu is no board";
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    player.game.Frames(5);
    ASSERT_TRUE(player.Start());
    EXPECT_EQ(isTold(), 1);
}
