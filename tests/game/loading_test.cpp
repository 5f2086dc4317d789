/*
 * Runs the game from its start to the board and checks what loading does when services, network,
 * server, disk or clock misbehave, and what leaving and coming back does later. The conditions
 * come from platform.json, settings files, the reachability switch and a shifted clock; a driver
 * or player then advances the game until the board is the current state. Games built one after
 * another in a test share the fixture's data folder, so a second one acts as a later start on the
 * same device. Much of what is set here is global, so a change to the network, clock or log
 * listener can outlast the game that it was made for.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "app/game_load_state.h"
#include "board/emitters/double_game_mode.h"
#include "config/error_events.h"
#include "config/player_attributes.h"
#include "config/player_history.h"
#include "config/remote_config.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/currency/currency_storage.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "engine/preferences.h"
#include "events/story/story_line_event.h"
#include "frame/app_events.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "frame/remote_time.h"
#include "frame/time_calculates.h"
#include "frame/time_utils.h"
#include "game/paster.h"
#include "game/player.h"
#include "live/events_system.h"
#include "menu/settings_pop_up.h"
#include "platform/local_ads.h"
#include "platform/local_store.h"
#include "platform/reachability.h"
#include "platform/vesk_core.h"
#include "profile/player_info_provider.h"
#include "services/ads/ad_service.h"
#include "services/analytics/sources.h"
#include "support/full_disk.h"
#include "support/http_server.h"
#include "support/read_only.h"
#include "support/served_settings.h"
#include "ui/loading_pop_ups.h"
#include "ui/notice_pop_ups.h"

using namespace frame;

namespace {

// Compares the size after two frames with the size two seconds later, so a canvas that settles
// only after the first pictures shows up as a difference.
TEST(Opening, HasItsSizeFromTheFirstPictureOn) {
    test::TemporaryFolder data;
    test::GameDriver tablet(data.Path(), 1, 160, 120);
    tablet.Frames(2);
    const engine::Vec2 first = engine::View::CanvasSize();
    tablet.Seconds(2);
    EXPECT_EQ(engine::View::CanvasSize(), first);
}

// GoogleTest builds a new fixture for each test, so each starts online with its own folder. The
// destructor goes online again because reachability belongs to the platform, not to the fixture: a
// test that ends offline, or stops at a failed ASSERT, would otherwise leave the next one without
// a network.
class Loading : public testing::Test {
  protected:
    Loading() { Online(true); }
    ~Loading() override { Online(true); }

    static void Online(bool online) {
        platform::SetNetworkReachability(online ? platform::Reachability::ReachableViaLocalNetwork
                                                : platform::Reachability::NotReachable);
    }
    // Replaces the whole file, so nothing from an earlier call carries over. The temporary stream
    // closes at the end of its statement, which puts the text on the disk before the core is
    // dropped.
    void Platform(const std::string& json) {
        std::ofstream(data.Path() / "platform.json") << json;
        platform::SetVeskCore(nullptr);  // The next one reads the file again.
    }
    static bool IsOnBoard() { return Constants::CurrentGameState() == StateName::core; }

    // Outlives the drivers, which are locals of the test bodies, so a game that is closed leaves
    // its saved data for the next one.
    test::TemporaryFolder data;
};

// Asks the service anew on each call. Do not keep the reference across a restart: the settings
// window in ANightAwayIsANewStart is gone after the long leave and is fetched again in the next
// round.
template <class T>
T& PopUpOf() {
    return Service<IPopUpService>().GetPopUp<T>();
}

}  // namespace

TEST_F(Loading, EndsOnTheBoardWithTheNetworksTime) {
    test::GameDriver game(data.Path());
    game.Seconds(0.5f);
    game.Picture("loading");
    EXPECT_EQ(config::GameAttributeValues::GetParameterValue("game_state"), "bootstrap");
    ASSERT_TRUE(game.WaitFor(IsOnBoard));
    EXPECT_TRUE(Service<IRemoteTimeService>().IsLastTryUpdateTimeSuccess());
    game.Frames(2);
    game.Picture("loading_board");
    // Takes the interface node at the world's origin and climbs its parents until it meets the
    // loading pop-up. If the climb runs out, cover is null and the check fails, because something
    // other than the loading screen lies on top of the board.
    const engine::Node* cover = engine::InterfaceAt(engine::View::WorldToScreen({0, 0}));
    while (cover && cover != &PopUpOf<ui::LoadingPopUp>().GetNode()) cover = cover->Parent();
    EXPECT_TRUE(cover) << "one loading screen until the board stands";
    game.Seconds(3);
    EXPECT_FALSE(PopUpOf<ui::LoadingPopUp>().IsOpen());
    game.Picture("board");

    // Analytics knows the books.
    auto id = Service<content::ILevelConfigsContainer>().GetFirstRepository().Id();
    // Read first and compared as a difference, so merges already counted for this book do not
    // matter.
    int merges = services::Sources.Activity(id).MergeCount;
    services::Sources.CountMerge(id);
    EXPECT_EQ(services::Sources.Activity(id).MergeCount, merges + 1);
    EXPECT_NE(services::Sources.Level(id).Name, "");
}

TEST_F(Loading, ServicesThatFailDoNotKeepThePlayerFromTheBoard) {
    // The entries break one service at a time, and the last one breaks the file itself. The games
    // share a folder, so the later rounds start from the saved data of the earlier ones.
    for (const char* platform :
         {R"({"Publisher": {"Fails": 1}})", R"({"Publisher": {"Fails": 2}})",
          R"({"Publisher": {"SecondsToInitialize": -1}})", R"({"Games": {"Fails": 1}})",
          R"({"Games": {"Fails": 5}})", R"({"Ads": {"Fails": 4}})", R"({"RemoteSettings": {"Fails": 2}})",
          "this is no JSON"}) {
        // Has to come before the driver, which would otherwise start with the failures of the
        // round before.
        Platform(platform);
        test::GameDriver game(data.Path());
        EXPECT_TRUE(game.WaitFor(IsOnBoard, 60)) << platform;
    }
}

TEST_F(Loading, WithoutANetworkTheGameRunsOnTheDevicesClockAndAsksForARestartOnceItIsBack) {
    Online(false);
    test::GameDriver game(data.Path());
    ASSERT_TRUE(game.WaitFor(IsOnBoard, 60));
    EXPECT_FALSE(Service<IRemoteTimeService>().IsLastTryUpdateTimeSuccess());

    // Coming back online brings up the notice but does not switch the running game to the
    // network's time, so the last try still counts as failed.
    Online(true);
    EXPECT_TRUE(game.WaitFor([&] { return game.IsSeen("CONNECTION RESTORED:\nRESTART THE GAME"); }, 30));
    EXPECT_FALSE(Service<IRemoteTimeService>().IsLastTryUpdateTimeSuccess()) << "the clock must not jump";
}

TEST_F(Loading, ASearchForTheTimeThatTakesTooLongIsReportedAndRepeated) {
    int failures = 0, errors = 0;
    // Subscribed before the game is built, so that reports from the first frames are heard, too.
    // starts_with gives a bool, so a matching message adds one and others add nothing.
    auto heard = config::ErrorEvents().Subscribe([&](const config::ErrorEvent& event) {
        failures += event.Message.starts_with("All Remote Time providers failed!");
        errors += event.Message.starts_with("CloudflareHeader ");
    });
    test::HttpServer server;
    server.Answer("/msp.json", {.delay = 600});
    // In the format string a doubled brace stands for one brace of the JSON, and the single pair
    // {} takes the server's address.
    Platform(fmt::format(R"({{"Publisher": {{"Fails": 2}}, "TimeSources": {{"BackEnd": "{}"}}}})",
                         server.Url("")));
    test::GameDriver game(data.Path());
    ASSERT_TRUE(game.WaitFor(IsOnBoard, 60));
    EXPECT_EQ(failures, 1);
    // From here on the server fails at once instead of staying silent. The count is noted
    // afterwards, so the wait below ends with an error that is reported later than this point.
    server.Answer("/msp.json", {.status = 500});
    const int before = errors;
    EXPECT_TRUE(game.WaitFor([&] { return errors > before; }, 600)) << "the next attempts report theirs, too";
}

TEST_F(Loading, ThePlayersSegmentGoesByItsNameWhereverItIsSent) {
    std::vector<std::string> sent;
    // Keeps the last word of a matching line: one that ends in "segment = Unsegmented" adds
    // "Unsegmented" to the list.
    engine::log::SetListener([&sent](auto, std::string_view line) {
        if (line.find(" segment = ") != line.npos) sent.emplace_back(line.substr(line.rfind(' ') + 1));
    });
    for (const char* segment : {"Incentivized", "Unsegmented"}) {
        Platform(fmt::format(R"({{"Publisher": {{"Network": "{}"}}}})", segment));
        test::GameDriver game(data.Path());
        sent.clear();  // The game before has sent it once more when it was closed.
        EXPECT_TRUE(game.WaitFor(IsOnBoard));
        // The segment is expected exactly twice per start, both times by its name; a number or a
        // third sending would fail the comparison.
        EXPECT_EQ(sent, std::vector<std::string>(2, segment));
    }
    // The listener holds a reference to the local list, so it must be removed before the test
    // returns. The loop above uses EXPECT rather than ASSERT, so a failed check still gets here.
    engine::log::SetListener({});
}

TEST_F(Loading, ABadServerDelaysTheBoardButNeverKeepsItAway) {
    test::HttpServer server;
    Platform(fmt::format(R"({{"Server": {{"Address": "{}"}}, "TimeSources": {{"BackEnd": "{}"}}}})",
                         server.Url(), server.Url("")));
    // The server sends a page instead of JSON, JSON without any known value, an error, or nothing.
    const std::string senseless =
        R"({"LevelsConfigurationManifest": {"Version": 2, "Key": "x", "ConfigName": "../x"},
                                      "GeneralParams": {"IsMusicEnabled": "loud"}, "BackConfig": []})";
    for (test::HttpAnswer answer :
         {test::HttpAnswer{.body = "<html>Please log in</html>"}, test::HttpAnswer{.body = senseless},
          test::HttpAnswer{.body = "{}", .delay = 2}}) {
        server.Answer("/settings.json", answer);
        test::GameDriver game(data.Path());
        EXPECT_TRUE(game.WaitFor(IsOnBoard, 200)) << answer.body << answer.status;
        // Reaching the board is not enough: there must be levels to play although the server gave
        // no usable settings.
        EXPECT_GT(Service<content::ILevelConfigsContainer>().GetIds(content::IdsKey::CoreAll).size(), 0u);
    }
}

TEST_F(Loading, WhoMustBeOnlineWaitsForTheConnection) {
    // The folder that holds this file is named as the server's address below, so the demand to be
    // online reaches the game from the disk.
    std::ofstream(data.Path() / "settings.json")
        << R"({"GeneralParams": {"InternetRequiredCondition": "true"}})";
    // The settings still arrive: only the time does not.
    Platform(fmt::format(R"({{"Server": {{"Address": "{}"}}, "Publisher": {{"Fails": 1}}}})",
                         data.Path().string()));
    test::GameDriver game(data.Path());
    game.Seconds(2);
    ASSERT_TRUE(game.WaitFor([] { return PopUpOf<ui::GameLoadNoInternetPopUp>().IsOpen(); }));
    // Five more seconds show that the game stays at the notice and does not slip through to the
    // board on its own.
    game.Seconds(5);
    game.Picture("loading_no_internet");
    EXPECT_FALSE(IsOnBoard());

    // Changes the platform under the waiting game. The new text has no failing Publisher, so the
    // retry behind the button can succeed without a restart.
    Platform(fmt::format(R"({{"Server": {{"Address": "{}"}}}})", data.Path().string()));
    ASSERT_TRUE(game.Tap("Try again"));
    EXPECT_TRUE(game.WaitFor(IsOnBoard));
    EXPECT_FALSE(PopUpOf<ui::GameLoadNoInternetPopUp>().IsOpen());
}

TEST_F(Loading, WhoMustBeOnlineCanConnectAgainOverAnOpenChest) {
    test::ServeSettings(data, R"({"GeneralParams": {"InternetRequiredCondition": "true"}})");
    test::Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    economy::RewardsPopUp().Show(false, {{economy::IAPPayoutType::chest, 1, "chest_1"}});
    ASSERT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen("Double it!"); }));
    player.game.Seconds(1);
    // The connection goes while the chest is already open, so the notice appears on top of it when
    // the double reward is asked for.
    Online(false);
    ASSERT_TRUE(player.game.Tap("Double it!"));
    auto& notice = PopUpOf<ui::GameLoadNoInternetPopUp>();
    // The first tap on "Try again" is made offline and must leave the notice open, which the
    // second round checks before it goes online. The second tap then closes it.
    for (const bool isOnline : {false, true}) {
        player.game.Seconds(1);
        player.game.Picture("chest_no_internet");
        ASSERT_TRUE(notice.IsOpen());
        Online(isOnline);
        ASSERT_TRUE(player.game.Tap("Try again"));
    }
    player.game.Seconds(1);
    EXPECT_FALSE(notice.IsOpen());
    // The chest beneath must still take taps after the notice has gone, and close in the normal
    // way.
    EXPECT_TRUE(player.game.Tap("No, thanks"));
    player.game.Seconds(1);
    EXPECT_FALSE(economy::RewardsPopUp().IsChestOpen());
}

TEST_F(Loading, WhatCannotBeWrittenIsPlayedOnAndThePlayerIsTold) {
    {
        // The first session runs while the folder can still be written and leaves one completed
        // level behind. The block closes it before the folder becomes read-only.
        test::Player player(data);
        ASSERT_TRUE(player.Start() && player.Settle());
        Constants::IncrementActualNumberOfLevelsComplete();
    }
    // Declared before the player, so it is destroyed after it: the folder stays read-only even
    // while the game shuts down.
    const test::ReadOnly mounted(data.Path());
    test::Player player(data);
    ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 60));
    EXPECT_EQ(Constants::ActualNumberOfLevelsComplete(), 1);
    ASSERT_TRUE(player.game.WaitFor([] { return PopUpOf<ui::NothingStoredPopUp>().IsOpen(); }));
    player.game.Seconds(1);
    player.game.Picture("nothing_stored");
    EXPECT_TRUE(player.game.Tap("OK"));
    EXPECT_TRUE(player.Settle());
}

TEST_F(Loading, ThePlayerIsToldOnceThatTheDiskHasFilledUp) {
    test::Player player(data);
    auto& game = player.game;
    ASSERT_TRUE(player.Start() && player.Settle());
    const auto isTold = [] { return PopUpOf<ui::NothingStoredPopUp>().IsOpen(); };
    {
        const test::FullDisk full;
        Constants::IncrementActualNumberOfLevelsComplete();
        // A wait that is expected to fail watches the whole span. A short shortage must pass
        // without a word; only the longer wait that follows may bring the notice.
        EXPECT_FALSE(game.WaitFor(isTold, 9)) << "it may pass";
        ASSERT_TRUE(game.WaitFor(isTold));
        game.Seconds(1);
        EXPECT_TRUE(game.Tap("OK"));
        game.Seconds(1);
        EXPECT_FALSE(game.WaitFor(isTold, 60)) << "not again and again";
    }
    game.Seconds(2);
    EXPECT_TRUE(engine::Preferences::IsStoring());
    // Storing has worked again in between, so this counts as a new shortage and the player is told
    // once more.
    const test::FullDisk fullAgain;
    Constants::IncrementActualNumberOfLevelsComplete();
    EXPECT_TRUE(game.WaitFor(isTold));
}

TEST_F(Loading, ANightAwayIsANewStart) {
    test::Player player(data);
    auto& game = player.game;
    ASSERT_TRUE(player.Start());
    Service<IRemoteTimeService>().SetSaveDebugDeltaTime(true);
    // Shifts the time while the loop is paused, so the game finds the gap when it resumes. The
    // frame afterwards lets it act on the return.
    auto leave = [&game](float seconds) {
        game.Loop().SetPaused(true);
        Service<IRemoteTimeService>().AddDebugDeltaTime(seconds);
        game.Loop().SetPaused(false);
        game.Frames(1);
    };
    // The first start is session one, and each round adds one restart, which gives two and then
    // three.
    for (int sessions : {2, 3}) {
        PopUpOf<menu::SettingsPopUp>().ShowPopUp();
        // These references turn false once their object is destroyed, which is how the test tells
        // a real restart from a game that merely went on.
        const engine::Ref<menu::SettingsPopUp> window = PopUpOf<menu::SettingsPopUp>();
        const engine::Ref<core::CoreEntryPoint> board = player.Scene();
        auto& gems = Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
        gems.AddCurrency(7);
        const int had = gems.CurrencyCount();

        // 4 * 3600 - 100 is 14300 seconds, just short of four hours, and the window and board must
        // survive it. The next leave of 14400 seconds must restart the game, so the two calls
        // enclose the limit.
        leave(4 * 3600 - 100);
        EXPECT_TRUE(window && window->IsOpen() && board);
        const double left = TimeUtils::Now();
        leave(4 * 3600);
        EXPECT_FALSE(window || board);
        EXPECT_FALSE(IsOnBoard());
        ASSERT_TRUE(player.Start());
        EXPECT_NEAR(TimeCalculates::LeaveTime().Date(), left, 2);
        EXPECT_EQ(config::SessionsAmountRepository().SessionsAmount(), sessions);
        // Fetched again instead of using gems, because that reference was taken before the
        // restart.
        EXPECT_EQ(Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard).CurrencyCount(),
                  had);
    }
}

TEST_F(Loading, WhoeverComesBackToAnAdOrToTheStoreGoesOnThere) {
    using platform::LocalAds, platform::LocalStore;
    test::Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    std::function<void(LocalAds::End)> endAd;
    std::function<void(LocalStore::Answer)> endPurchase;
    LocalAds::Screen.Show = [&](const auto& ad) { endAd = ad.Ended; };
    LocalStore::Dialog = [&](const std::string&, auto answer) { endPurchase = std::move(answer); };
    const engine::Ref<core::CoreEntryPoint> board = player.Scene();
    auto sleep = [&player] {
        player.game.Loop().SetPaused(true);
        // Eight hours are well beyond the four that restart an idle game, so a board that survives
        // was spared because of the open ad or purchase.
        engine::Time::Advance(8 * 3600);
        player.game.Loop().SetPaused(false);
        player.game.Seconds(0.1f);
    };
    bool isRewarded = false, isBought = false;
    Service<services::IAdService>().TryShowRewardedVideo(
        "", [&](auto result) { isRewarded = result == services::RewardedAdResult::RewardEarned; });
    ASSERT_TRUE(endAd);
    sleep();
    EXPECT_TRUE(board);
    endAd(LocalAds::End::Watched);
    EXPECT_TRUE(isRewarded);

    Service<economy::IIAPService>().TryBuy("gems_1", {}, [&](bool isComplete) { isBought = isComplete; });
    player.game.Seconds(1);
    ASSERT_TRUE(endPurchase);
    sleep();
    EXPECT_TRUE(board);
    endPurchase(LocalStore::Answer::Bought);
    EXPECT_TRUE(player.game.WaitFor([&] { return isBought; }));
    // With the ad and the purchase finished, the same sleep does restart the game. This shows that
    // the two sleeps before were long enough to matter.
    sleep();
    EXPECT_FALSE(board) << "now nothing is lost";
}

TEST_F(Loading, ADayAwayWithoutANetworkKeepsTheTimeThatItToldBefore) {
    constexpr int Day = engine::Time::SecondsInDay;
    // In the first round the game starts online and trusts its time. In the second it starts
    // offline and the connection returns later, so the time stays untrusted until the restart.
    // Both then spend a day away without a network.
    for (const bool isHidden : {false, true}) {
        SCOPED_TRACE(isHidden);
        Online(!isHidden);
        test::Player player(data);
        auto& game = player.game;
        ASSERT_TRUE(player.Start());
        Online(true);
        if (isHidden) {
            ASSERT_TRUE(
                game.WaitFor([&] { return game.IsSeen("CONNECTION RESTORED:\nRESTART THE GAME"); }, 30));
        }
        EXPECT_EQ(IsTimeTrusted(), !isHidden);
        const double now = TimeUtils::Now();
        Online(false);
        game.Loop().SetPaused(true);
        engine::Time::Advance(Day);
        game.Loop().SetPaused(false);
        game.Frames(1);
        EXPECT_FALSE(IsOnBoard());
        ASSERT_TRUE(player.Start());
        EXPECT_TRUE(IsTimeTrusted());
        // Checks that the day away was added to the time known before it; the 60 seconds leave
        // room for loading.
        EXPECT_NEAR(TimeUtils::Now(), now + Day, 60);
    }
    // The network is still off from the last round. A newly built player, unlike a reload, does
    // not carry over the trusted time, although the folder is the same.
    test::Player player(data);
    ASSERT_TRUE(player.Start());
    EXPECT_FALSE(IsTimeTrusted()) << "a real start knows nothing yet";
}

TEST_F(Loading, AClockThatWasCorrectedCountsFromTheNextStartOnAlsoWithoutANetwork) {
    Online(false);
    test::Player player(data);
    const int64_t right = engine::Time::DeviceClock();
    engine::Time::ShiftDeviceClock(-10 * engine::Time::SecondsInDay);
    // Follows the shift, so that the start takes its time from the clock that is now ten days
    // slow.
    TimeUtils::Reset();
    ASSERT_TRUE(player.Start());
    // The game should be about ten days behind; one day of margin is enough to tell that from the
    // right time.
    EXPECT_LT(TimeUtils::Now(), double(right - engine::Time::SecondsInDay));
    // Undoes the shift exactly, which also leaves the device's clock right for later tests. The
    // running game takes up the correction with the reload below.
    engine::Time::ShiftDeviceClock(10 * engine::Time::SecondsInDay);
    app::GameLoadState::ReloadGameAfterLongAFK();
    player.game.Frames(1);
    ASSERT_TRUE(player.Start());
    EXPECT_NEAR(TimeUtils::Now(), double(engine::Time::DeviceClock()), 2);
}

TEST_F(Loading, AGlanceAtAnotherAppRestartsNothingWhileTheSignInIsSilent) {
    {
        test::Player player(data);
        ASSERT_TRUE(player.Start());
    }
    Platform(R"({"Games": {"Fails": 6}})");
    test::Player player(data);
    // Two days have passed since the first session. If a return were measured from that session
    // instead of from the pause just made, a glance away would restart the game.
    engine::Time::Advance(2 * engine::Time::SecondsInDay);
    ASSERT_TRUE(player.game.WaitFor(IsOnBoard, 60));
    for (int i = 0; i < 2; ++i) {
        player.game.Loop().SetPaused(true);
        player.game.Loop().SetPaused(false);
        player.game.Frames(1);
        EXPECT_TRUE(IsOnBoard());
    }
}

TEST_F(Loading, ADoubleModeBoughtOnAnotherDeviceArrivesWithADayAway) {
    {
        test::Player elsewhere(data);
        ASSERT_TRUE(elsewhere.Start());
        board::DoubleGameModeConstants::SetDoubleGameModePurchased(true);
        elsewhere.game.Seconds(1);
    }
    test::Player player(data);
    ASSERT_TRUE(player.Start());
    // Assigned directly instead of through the setter used above, to make the running game forget
    // the purchase. The reload has to bring it back from what the other session stored.
    board::DoubleGameModeConstants::IsDoubleGameModePurchased = false;
    app::GameLoadState::ReloadGameAfterLongAFK();
    player.game.Frames(1);
    ASSERT_TRUE(player.Start());
    EXPECT_TRUE(board::DoubleGameModeConstants::IsDoubleGameModePurchased);
    EXPECT_TRUE(Service<economy::IIAPService>().IsInitialized());
}

TEST_F(Loading, APlayersLevelIsKnownBeforeAnythingAsksForIt) {
    std::vector<std::filesystem::path> packs;
    {
        test::Player player(data);
        ASSERT_TRUE(player.Start());
        Service<profile::IPlayerInfoProvider>().AddStars(100);
        for (const auto& event : live::Events().GetAllEvents())
            if (event->State() != live::UniqueEventState::NotAvailable)
                for (const std::string& pack : event->Packs())
                    packs.push_back(data.Path() / "LevelBundles" / pack);
        // An empty list would let the later checks of the packs pass without looking at anything.
        ASSERT_FALSE(packs.empty());
        // The menu shows past stories, too.
        for (const auto& story : config::GetConfig<events::StoriesConfig>()->_configs)
            packs.push_back(data.Path() / "LevelBundles" / story.SkinBundle.BundleName);
        for (const auto& pack : packs) {
            std::filesystem::create_directories(pack);
            std::ofstream(pack / "1-0.bundle") << "a downloaded pack";
        }
        auto& catalogue = Service<content::ILevelConfigsContainer>();
        // With the story books complete, the next session has to begin a story again at its first
        // book, which is what the check of StoryIds.front() relies on.
        for (const std::string& book : catalogue.GetIds(content::IdsKey::Story))
            catalogue.GetRepository(book).SilentSetStickerBookComplete();
        // Killed right after a payment.
        engine::Preferences::SetString("test_store_paid", "1 gems_1\n");
        engine::Preferences::SetString("iap_shown_purchase_gems_1", R"({"Id": 1,
            "Payouts": [{"Type": "player_profile_star", "Amount": 7}]})");
    }
    auto expectPacks = [&packs](const char* when) {
        for (const auto& pack : packs)
            EXPECT_TRUE(std::filesystem::exists(pack / "1-0.bundle")) << pack << when;
    };
    {
        test::Player player(data);
        ASSERT_TRUE(player.Start());
        expectPacks("");
        EXPECT_EQ(Service<profile::IPlayerInfoProvider>().Stars(), 107);
        int stories = 0;
        for (const auto& story : live::Events().GetEvents<events::StoryLineEventWrapper>()) {
            if (story->State() != live::UniqueEventState::Available) continue;
            ++stories;
            const auto* told = config::GetConfig<events::StoriesConfig>()->TryGetConfig(story->UniqueId());
            EXPECT_EQ(story->TargetStickerBookId(), told->StoryIds.front()) << "it is told anew";
        }
        // Guards the loop above, which would check nothing if no story were available.
        EXPECT_GT(stories, 0);
    }
    Online(false);
    test::Player player(data);
    constexpr int64_t HalfAYear = 180 * 86400;
    // Moves the clock 180 days ahead, 15552000 seconds, before loading runs. Packs must not be
    // deleted as outdated on the word of an offline device.
    engine::Time::ShiftDeviceClock(HalfAYear);
    EXPECT_TRUE(player.Start());
    expectPacks(", offline and with a wrong clock");
    engine::Time::ShiftDeviceClock(-HalfAYear);
}

TEST_F(Loading, LeavingStoresWhenOnceThePlayerIsSignedIn) {
    Platform(R"({"Games": {"Fails": 5}})");
    {
        test::GameDriver game(data.Path());
        // Pauses early, while the sign-in still fails, and then closes the game. The next session
        // has to cope with whatever this left behind.
        game.Seconds(1.5f);
        game.Loop().SetPaused(true);
        game.Loop().SetPaused(false);
    }
    Platform("{}");
    test::GameDriver game(data.Path());
    game.Seconds(4);
    std::vector<std::string> heard;
    auto pause = AppEvents::OnPause().Subscribe([&] { heard.push_back("pause"); });
    // Sits between the other listeners on purpose: its exception must not stop the late pause or
    // the return from being announced.
    auto throwing = AppEvents::OnPause().Subscribe([] { throw std::runtime_error("a listener that fails"); });
    auto latePause = AppEvents::OnLatePause().Subscribe([&] { heard.push_back("late"); });
    auto unPause = AppEvents::OnUnPause().Subscribe([&] { heard.push_back("back"); });
    game.Loop().SetPaused(true);
    game.Loop().SetPaused(false);
    EXPECT_EQ(heard, (std::vector<std::string>{"pause", "late", "back"}));
    EXPECT_TRUE(TimeCalculates::LeaveTime().IsValid());
}

TEST_F(Loading, NewPlayersOfTheExperimentBeginInsideTheFirstBookUntilTheyLeaveItOnce) {
    test::ServeSettings(data, R"({"OnboardingConfig": {"PastedStickersCountAtStart": 2,
        "IsStartFromStickerBookABEnabled": true, "StartFromStickerBookABOpenedStickersCount": 2}})");
    // Visit 0 pastes one sticker and closes, visit 1 finishes and leaves by the button, and visit
    // 2 must go straight to the board.
    for (int visit = 0; visit < 3; ++visit) {
        SCOPED_TRACE(visit);
        test::Paster player(data);
        if (visit == 2) {
            EXPECT_TRUE(player.game.WaitFor(IsOnBoard, 60));
            continue;
        }
        ASSERT_TRUE(player.WaitForBook());
        auto book = Service<content::ILevelConfigsContainer>().GetFirstRepository();
        EXPECT_EQ(book.PastedStickersCount(), 2 + visit);
        // Two pasted and two open stickers make four, so counted from zero number 3 is the last
        // open one and 4 is still closed. The sticker pasted in visit 0 moves both numbers up by
        // one.
        EXPECT_TRUE(book.IsStickerOpened(3 + visit) && !book.IsStickerOpened(4 + visit));
        EXPECT_TRUE(player.Paste());
        // The first time the game is closed in the middle.
        if (visit == 0) continue;
        // Visit 1 began with three pasted stickers. The fourth does not bring up the button yet;
        // the fifth does.
        EXPECT_FALSE(player.Book()->Hud().IsNextButtonShown());
        EXPECT_TRUE(player.Paste());
        ASSERT_TRUE(player.game.WaitFor([] { return test::Paster::Book()->Hud().IsNextButtonShown(); }));
        player.game.Seconds(1);
        player.game.Tap("Next");
        EXPECT_TRUE(player.game.WaitFor(IsOnBoard));
    }
}
