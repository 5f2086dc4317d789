/*
 * Spoils the start of the game by settings, stored values, crashes and silence, and checks that
 * the player still reaches the board and loses nothing. A test prepares the folder while no game
 * runs, then starts one game after another on it, so what one start put aside is there for the
 * next. Where the board has to fail, a predicate is asked whenever its scene is loaded. The
 * predicates also read the values that should fall under suspicion, which is why some of their
 * results are dropped.
 */
#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <functional>

#include "config/general_params.h"
#include "config/shipped_only.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/purchases/purchase_history.h"
#include "engine/preferences.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "frame/saved.h"
#include "frame/scene_opening.h"
#include "frame/time_utils.h"
#include "game/player.h"
#include "live/events_system.h"
#include "platform/vesk_core.h"
#include "profile/player_info_provider.h"
#include "support/http_server.h"
#include "ui/notice_pop_ups.h"

namespace Preferences = engine::Preferences;
using frame::Service;

namespace {

class WayOut : public testing::Test {
  protected:
    // The next test would otherwise go on with the core that read this folder's file.
    ~WayOut() override { platform::SetVeskCore(nullptr); }

    void Platform(const std::string& json) {
        std::ofstream(data.Path() / "platform.json") << json;
        platform::SetVeskCore(nullptr);  // The next one reads the file again.
    }
    // The address is the test's own folder, so the settings file in it is the server's answer. The
    // platform file is written anew as a whole.
    void Serve(const std::string& settings) {
        Platform(fmt::format(R"({{"Server": {{"Address": "{}"}}}})", data.Path().string()));
        std::ofstream(data.Path() / "settings.json") << settings;
    }
    // Works on the stored values between two games. No game may be running on the folder, since
    // the store is closed at the end.
    void Store(const std::function<void()>& set) {
        Preferences::Open(data.Path() / "preferences.db");
        set();
        Preferences::Close();
    }
    static bool IsOnBoard() {
        return frame::Constants::CurrentGameState() == frame::StateName::core && !test::Player::IsLoading() &&
               engine::Stage::Scene().GetInChildren<board::Board>();
    }
    /// The board can't be opened while `isBroken` says so.
    static engine::Connection Break(std::function<bool()> isBroken) {
        // The predicate is asked at every load, so a test repairs the board midway by changing a
        // variable that the predicate refers to.
        return engine::Stage::Loaded().Subscribe([isBroken](const std::string& scene, engine::LoadMode) {
            if (scene == "Core" && isBroken()) frame::SceneFailed().Raise("no board today");
        });
    }
    static bool IsSorry() { return Service<frame::IPopUpService>().GetPopUp<ui::BegunAnewPopUp>().IsOpen(); }

    test::TemporaryFolder data;
};

}  // namespace

TEST_F(WayOut, FromWhateverIsSetOrStored) {
    using Preferences::SetFloat, Preferences::SetInt, Preferences::SetString;
    // Empty settings are served as "{}", and without a store function nothing is written.
    const struct {
        const char* name;
        std::string settings;
        std::function<void()> store;
    } inputs[] = {
        {"no energies", R"({"EnergyServiceConfig": {"Energies": []}})", {}},
        {"an energy is missing", R"({"EnergyServiceConfig": {"Energies": [{"Type": 0}]}})", {}},
        {"endless delivery", "",
         [] {
             SetInt("delivery_send_time_year", 2026);
             for (const char* part : {"month", "day", "hour", "minute", "second"})
                 SetInt(std::string("delivery_send_time_") + part, 1);
             SetFloat("delivery_send_duration", 1e30f);
         }},
        {"a book without end", "", [] { SetInt("garden_Stickers_Count_", 1000000000); }},
        {"a rival of the year 1", "", [] { SetInt("race_bot_next_score_1_year", 1); }},
        {"a pile of chests",
         R"({"ChestsConfig": {"ChestConfigs": [{"IAPPayouts": [{"Amount": 1000000000}]}]}})",
         {}},
        {"100,000 rivals", R"({"BotConfigCollection": {"Configs": [{"Count": 100000}]}})", {}},
        {"stickers without size", R"({"GeneralParams": {"GlobalStickerSizeMultiplier": 0}})", {}},
        {"stickers inside out", R"({"GeneralParams": {"GlobalStickerSizeMultiplier": -1}})", {}},
        {"a gigantic menu", R"({"MenuGridConfig": {"ContainerSize": {"x": 1e300, "y": 1e300}}})", {}},
        {"a session too many", "", [] { SetInt("sessions_amount", 2147483647); }},
        {"tasks that are none", "",
         [] { SetString("daily_tasks_save_data", R"({"Days": [{"Tasks": "x"}]})"); }},
    };
    {
        // An ordinary first visit leaves a real save behind for the inputs to spoil.
        test::Player player(data);
        ASSERT_TRUE(player.Start() && player.Settle());
    }
    // Settings are replaced in every round, but the folder stays the same, so a later input comes
    // on top of whatever the earlier ones stored.
    for (const auto& input : inputs) {
        SCOPED_TRACE(input.name);
        Serve(input.settings.empty() ? "{}" : input.settings);
        if (input.store) Store(input.store);
        test::Player player(data);
        EXPECT_TRUE(player.game.WaitFor(IsOnBoard, 60));
        player.game.Seconds(1);
        EXPECT_GE(player.Stickers().size(), test::Player::FirstBoardSize());
    }
}

TEST_F(WayOut, SettingsThatFailAreLeftOutForOneVisit) {
    auto price = [] { return config::GetConfig<config::GeneralParams>()->RevivePrice; };
    auto serve = [this](int newPrice) {
        Serve(fmt::format(
            R"({{"GeneralParams": {{"RevivePrice": {}}}, "UniqueEventsConfig": {{"Events": []}}}})",
            newPrice));
    };
    // Only the served price breaks the board. As soon as the game does without the server's
    // settings, the price is another one and the board opens.
    const auto broken = Break([&] { return price() == 666; });
    serve(666);
    // The second start has to fail and recover like the first: the settings are left out for a
    // visit, not for good.
    for (int start = 0; start < 2; ++start) {
        SCOPED_TRACE(start);
        test::Player player(data);
        ASSERT_TRUE(player.game.WaitFor([&] { return IsOnBoard() && price() != 666; }, 60));
        EXPECT_TRUE(live::Events().GetAllEvents().empty())
            << "other events would replace those that the player is in";
        EXPECT_TRUE(player.game.WaitFor(IsSorry, 8));
        player.game.Seconds(6);
        if (start == 0) player.game.Picture("begun_anew");
    }
    // Good settings are taken at once, and there is nothing to be sorry for.
    serve(777);
    test::Player player(data);
    ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 60));
    EXPECT_EQ(price(), 777);
    EXPECT_FALSE(player.game.WaitFor(IsSorry, 8));
}

// Follows one stored value through three stages: put aside after a failure, brought back when the
// board works without trouble, and put aside for good when it fails again and again.
TEST_F(WayOut, OnlyTheValueThatFailsAgainStaysAside) {
    Store([] {
        Preferences::SetInt("bad", 7);
        Preferences::SetString("good", "kept");
    });
    bool isBroken = true;
    const auto broken = Break([&] {
        const bool isBad = Preferences::GetInt("bad") == 7;
        // Read only to make it a suspect too. At the end it has to be back in its place.
        Preferences::GetString("good");
        return isBroken && isBad;
    });
    auto visit = [&] {
        test::Player player(data);
        ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 60));
        player.game.Seconds(6);
    };
    // The board opens within this one visit, as the value has been moved to a key with a suffix.
    visit();
    Store([] {
        EXPECT_FALSE(Preferences::Has("bad"));
        EXPECT_EQ(Preferences::GetInt("bad_put_aside"), 7);
    });
    isBroken = false;
    visit();
    Store([] { EXPECT_EQ(Preferences::GetInt("bad"), 7) << "it was the fault of something else"; });
    isBroken = true;
    // Several visits, because a value put aside may be tried again. After six the matter has to be
    // settled, with no trace of trouble left.
    for (int i = 0; i < 6; ++i) visit();
    Store([] {
        EXPECT_FALSE(Preferences::Has("bad"));
        EXPECT_EQ(Preferences::GetInt("bad_put_aside"), 7);
        EXPECT_EQ(Preferences::GetString("good"), "kept");
        EXPECT_FALSE(Preferences::Has("start_trouble"));
    });
}

TEST_F(WayOut, WhatIsWonWhileValuesAreAsideIsAddedToThem) {
    // Looked up at each call, so that no reference outlives the game that it came from.
    auto gems = []() -> economy::CurrencyRepository& {
        return Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    };
    auto book = [] { return Service<content::ILevelConfigsContainer>().GetFirstRepository(); };
    auto energies = []() -> economy::IEnergyService& { return Service<economy::IEnergyService>(); };
    constexpr auto Base = economy::EnergyType::Base;
    int bought = 0;
    // Wins a bit of everything. It runs once with the real values and once while they are aside,
    // so the sums at the end are twice these amounts: 80 gems, 60 energy, 14 stars and the
    // purchases 1 and 2.
    auto play = [&](int sticker) {
        gems().AddCurrency(40);
        energies().Add(Base, 30);
        energies().IncreaseInfinityDuration(Base, 3600);
        Service<profile::IPlayerInfoProvider>().AddStars(7);
        book().SetStickerOpened(sticker);
        economy::IAPSaveData::PurchaseBought(++bought, 1, frame::TimeUtils::NowTime());
    };
    std::string id;
    int had = 0, energy = 0;
    {
        test::Player player(data);
        ASSERT_TRUE(player.Start() && player.Settle());
        id = book().Id();
        had = gems().CurrencyCount();
        energy = energies().GetEnergy(Base);
        Preferences::SetInt(frame::Constants::PastedStickersCountKey, 5);
        play(3);
        player.game.Seconds(1);
    }
    bool isBroken = true;
    const auto broken = Break([&] {
        // These are the values that `play` changes. The board fails as long as the gems are
        // stored, so it opens once they have been put aside.
        for (const std::string& key :
             {std::string("CurrencyHard"), std::string("player_info_stars"),
              std::string("player_info_pasted_stickers_stars_migration_completed"),
              std::string("energy_base"), id + "_Sticker_Opened_3", id + "_MaxOpenedIndex"})
            Preferences::GetInt(key);
        frame::SavedTimeSaveWrapper("energy_base_infinity_energy_end").Value();
        Preferences::GetString("purchase_save_data");
        return isBroken && Preferences::Has("CurrencyHard");
    });
    {
        test::Player player(data);
        ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 200));
        // The board has to work from here on, or the next start would put the values aside again.
        isBroken = false;
        EXPECT_EQ(gems().CurrencyCount(), had);
        play(2);
        player.game.Seconds(6);
    }
    // What the stand-ins began with was not the server's.
    Serve(R"({"CurrencyConfigData": {"CurrencyInformations": [{"DefaultValue": 300}]}})");
    // The second visit shows that the winnings are added once and not at every start.
    for (int visit = 0; visit < 2; ++visit) {
        SCOPED_TRACE(visit);
        test::Player player(data);
        ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 60));
        player.game.Seconds(6);
        EXPECT_EQ(gems().CurrencyCount(), had + 80);
        EXPECT_EQ(energies().GetEnergy(Base), energy + 60);
        // Two hours were won, 7200 seconds; the margin is for the time that has passed since.
        EXPECT_GT(energies().GetInfinityDuration(Base), 7000);
        EXPECT_EQ(Service<profile::IPlayerInfoProvider>().Stars(), 14);
        EXPECT_TRUE(book().IsStickerOpened(3) && book().IsStickerOpened(2));
        EXPECT_EQ(economy::IAPSaveData::Save().AllBoughtPurchases(), ",1,2");
    }
}

// These values can't be added up like gems, so the ones put aside win over those written
// meanwhile: packs are 5 again, not 1 and not 6.
TEST_F(WayOut, AllElseComesBackAsItWas) {
    const frame::SavedIntWrapper packs("endless_offer_collected_rewards");
    const frame::SavedStringWrapper text("battle_pass_offer_show_gap");
    const frame::SavedTimeSaveWrapper sent("some_trip");
    const frame::TimeSave monday{2026, 3, 2, 11, 12, 13}, later{2027, 4, 5, 6, 7, 8};
    Store([&] {
        packs = 5;
        text = "a text";
        sent = monday;
    });
    bool isBroken = true;
    const auto broken = Break([&] {
        const bool isBad = isBroken && packs.IsHasSaves();
        // Each value is read only if the one before it is there, so the suspects depend on one
        // another.
        if (packs > 0 && !text.Value().empty()) sent.Value();
        return isBad;
    });
    {
        test::Player player(data);
        ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 200));
        isBroken = false;
        EXPECT_FALSE(sent.IsHasSaves() || text.IsHasSaves());
        packs = 1;
        text = "another";
        sent = later;
        player.game.Seconds(6);
    }
    test::Player player(data);
    ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 60));
    player.game.Seconds(6);
    EXPECT_EQ(packs, 5);
    EXPECT_EQ(text.Value(), "a text");
    EXPECT_EQ(sent.Value(), monday) << sent.Value().ToString();
}

TEST_F(WayOut, WhenNothingHelpsAllIsKeptAndThePlayerMayTryAgain) {
    {
        test::Player player(data);
        ASSERT_TRUE(player.Start());
        frame::Constants::IncrementActualNumberOfLevelsComplete();
        player.game.Seconds(1);
    }
    bool isBroken = true;
    // Fails whatever is put aside, so the game runs out of things to try and has to ask the
    // player.
    const auto broken = Break([&] { return isBroken; });
    test::Player player(data);
    ASSERT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen("Try again"); }, 200));
    player.game.Seconds(1);
    player.game.Picture("cant_start");
    // Repaired before the tap, so the new try is the one that succeeds. The finished book from the
    // first visit has to be there afterwards.
    isBroken = false;
    EXPECT_TRUE(player.game.Tap("Try again"));
    ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 60));
    EXPECT_EQ(frame::Constants::ActualNumberOfLevelsComplete(), 1);
}

/// The process dies without an error that could be caught: the next start has to find out.
TEST_F(WayOut, AValueThatEndsTheGameIsPutAside) {
    Store([] { Preferences::SetInt("bad", 7); });
    // Runs in a child process, so only what reached the disk carries over to the next try.
    auto die = [&] {
        const auto broken = engine::Stage::Loaded().Subscribe([](const std::string& scene, engine::LoadMode) {
            if (scene == "Core" && Preferences::GetInt("bad") == 7) std::abort();
        });
        test::GameDriver game(data.Path());
        game.WaitFor(IsOnBoard, 60);
        // Leaves without running destructors and with a code that differs from the abort.
        _exit(0);
    };
    // Two starts die from the value. By the third it has been put aside, so the handler no longer
    // aborts.
    EXPECT_EXIT(die(), testing::KilledBySignal(SIGABRT), "");
    EXPECT_EXIT(die(), testing::KilledBySignal(SIGABRT), "");
    EXPECT_EXIT(die(), testing::ExitedWithCode(0), "");
    test::Player player(data);
    ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 60));
    EXPECT_EQ(Preferences::GetInt("bad_put_aside"), 7);
}

TEST_F(WayOut, LoadingThatNeverEndsBeginsAnew) {
    test::GameDriver game(data.Path());
    auto settings = [] { return frame::AllServices::Container().Single<config::IRemoteSettingsService>(); };
    // The service exists only some time after the start, and nothing can be requested before that.
    ASSERT_TRUE(game.WaitFor(settings));
    // A new request replaces the last one, whose caller then waits for ever.
    for (int frame = 0; frame < 30; ++frame, game.Frames(1)) settings()->Initialize({});
    // For 30 seconds the start simply hangs. Within the 60 after that the game has to give up,
    // begin anew and say so.
    EXPECT_FALSE(game.WaitFor(IsOnBoard, 30));
    EXPECT_TRUE(game.WaitFor(IsOnBoard, 60));
    EXPECT_TRUE(game.WaitFor(IsSorry, 8));
}

TEST_F(WayOut, ASilentServerHoldsThePlayerForTwentySeconds) {
    test::HttpServer server;
    // The answer would be a good one, but its delay is far longer than the test plays.
    server.Answer("/settings.json", {.body = "{}", .delay = 1000});
    Platform(fmt::format(R"({{"Server": {{"Address": "{}"}}, "Publisher": {{"SecondsToInitialize": -1}}}})",
                         server.Url()));
    test::Player player(data);
    player.game.Seconds(1.2f);
    const double began = engine::Time::RealNow();
    // Time in another app is no waiting.
    player.game.Loop().SetPaused(true);
    engine::Time::Advance(60);
    player.game.Loop().SetPaused(false);
    ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 60));
    // About 1.2 of the twenty seconds are over before the clock is read, so some 19 remain. If the
    // minute in the other app counted as waiting, the board would come at once and miss the lower
    // bound.
    EXPECT_GT(engine::Time::RealNow() - began, 15);
    EXPECT_LT(engine::Time::RealNow() - began, 24);
}
