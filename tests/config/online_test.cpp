/*
 * Tests the services that depend on the network: the remote clock with its several sources, the
 * connection monitor and check, attribution, and the gate in front of play and ads. OnlineTest
 * puts FakeCore in place of the publisher, drives time by hand, keeps preferences in a temporary
 * folder and runs a local HTTP server, so that a test chooses the answers. Calls that wait for an
 * answer are carried forward by RunUntil, which moves the clock, HTTP and routines together. Much
 * of this state is global, so the fixture puts it back at the end.
 */
#include <gtest/gtest.h>

#include "config/attribution.h"
#include "config/error_events.h"
#include "config/gameplay_access.h"
#include "config/network_monitor.h"
#include "config/player_attributes.h"
#include "config/remote_time_service.h"
#include "engine/absence.h"
#include "engine/preferences.h"
#include "engine/time.h"
#include "frame/time_save.h"
#include "platform/reachability.h"
#include "platform/vesk_core.h"
#include "support/http_server.h"
#include "support/settings.h"
#include "support/temporary_folder.h"

using namespace config;
using platform::Reachability;

namespace {

/// The publisher answers when the test says so; none: never.
struct FakeCore : platform::IVeskCore {
    // An unset member means that the request is swallowed and its callback never runs, which is
    // how the tests reach timeouts. A set one is answered inside the call itself.
    std::optional<std::string> serverTime;
    std::optional<platform::InstallAttributionInfo> install;
    std::optional<platform::LocationInfo> location;
    // Unlike an unset location, this answers at once, but with nothing; it wins over location when
    // both are set.
    bool hasNoLocation = false;

    bool IsInitialized() const override { return true; }
    void GetInfo(const std::string&, Answer<std::string> answer) override {
        if (serverTime) answer(serverTime);
    }
    void GetSetting(const std::string&, Answer<std::string>) override {}
    void GetAttributionInfo(Answer<platform::InstallAttributionInfo> answer) override {
        if (install) answer(install);
    }
    void GetLocationInfo(bool, Answer<platform::LocationInfo> answer) override {
        if (hasNoLocation) return answer({});
        if (location) answer(location);
    }
    void GetPersistentId(Answer<std::string>) override {}
    void IsPayer(Answer<bool>) override {}
};

class OnlineTest : public testing::Test {
  protected:
    OnlineTest() {
        engine::Time::Reset();
        engine::Time::SetManual(true);
        engine::Preferences::Open(folder.Path() / "preferences.db");
        auto owned = std::make_unique<FakeCore>();
        // The platform takes ownership in the next line, so core is a borrowed pointer for
        // changing the answers. Don't use it after SetVeskCore has been given something else.
        core = owned.get();
        platform::SetVeskCore(std::move(owned));
    }
    ~OnlineTest() override {
        // Routines stop first, so none of them is still running while the publisher and the
        // preferences are taken away.
        engine::Routines::Reset();
        platform::SetVeskCore(nullptr);
        platform::SetNetworkReachability(Reachability::ReachableViaLocalNetwork);
        CheckInternetConnection::Page().clear();
        engine::Preferences::Close();
        engine::Time::Reset();
    }

    /// The game's clock runs ten times as fast as the real one.
    template <class Done>
    static void RunUntil(Done done) {
        // Each step sleeps 1 ms, which gives the server real time to answer, and moves the game by
        // 10 ms. The limit of 10000 steps is thus 100 game seconds, enough for the timeouts tested
        // here. done is asked again after the loop, so it must be repeatable.
        for (int i = 0; i < 10000 && !done(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            engine::Time::Advance(0.01);
            engine::PollHttp();
            engine::Routines::StepFrame();
        }
        EXPECT_TRUE(done());
    }

    // Declared first and so destroyed last, after the destructor's body has closed the preferences
    // file inside it.
    test::TemporaryFolder folder;
    test::Settings settings;
    test::HttpServer server;
    FakeCore* core;
};

constexpr double spring = 1741356309;  // 2025/3/7/14/5/9

class RemoteTimeTest : public OnlineTest {
  protected:
    // Runs one complete search for the time. Initialize also sets the error callback, so errors
    // afterwards holds the complaints of this search alone. The optional tells "not answered yet"
    // from an answer of false.
    bool Update(RemoteTimeService& time) {
        errors.clear();
        time.Initialize([this](const std::string& error) { errors.push_back(error); });
        std::optional<bool> result;
        time.TryUpdateTime([&result](bool success) { result = success; });
        RunUntil([&result] { return result.has_value(); });
        return result.value_or(false);
    }
    std::string Provider(const RemoteTimeService& time) {
        // The provider's name is the last word of ToString; if there is no space, rfind gives
        // npos, npos + 1 is 0, and the whole text is returned.
        std::string text = time.ToString();
        return text.substr(text.rfind(' ') + 1);
    }

    std::string web = server.Url("");
    std::vector<std::string> errors;
};

TEST_F(RemoteTimeTest, TheFirstSourceThatAnswersSensiblyCounts) {
    server.Answer("/msp.json", {.body = "", .headers = {{"Date", "Fri, 07 Mar 2025 14:05:09 GMT"}}});
    RemoteTimeService time({.BackEnd = web, .TimeApi = web});
    ASSERT_TRUE(Update(time));
    EXPECT_NEAR(time.UtcNow(), spring, 0.5);
    // Shifting the device clock must not move the remote time: the expected 3690 is made of the 90
    // seconds advanced and the 3600 of debug time.
    engine::Time::ShiftDeviceClock(100000);
    engine::Time::Advance(90);
    time.AddDebugDeltaTime(3600);
    EXPECT_NEAR(time.UtcNow(), spring + 3690, 0.5);

    struct Answer {
        const char *header, *json;
    };
    // None of these answers is a time, so the next source is asked. The publisher doesn't answer, and is
    // asked last from then on.
    size_t failures = 3;
    // The headers are no date, a date with an unknown month and an empty text. The last JSON has
    // all its fields, but month 0 doesn't exist.
    for (auto [header, json] : std::initializer_list<Answer>{
             {"yesterday", "<html>"},
             {"Fri, 07 Xyz 2025 14:05:09 GMT", R"({"year": 2025})"},
             {"", R"({"year": 2025, "month": 0, "day": 7, "hour": 1, "minute": 1, "seconds": 1})"}}) {
        server.Answer("/msp.json", {.headers = {{"Date", header}}});
        server.Answer("/time.json", {.body = json});
        server.Answer("/api/Time/current/zone", {.body = R"({"year": 2025, "month": 3, "day": 7, "hour": 14,
                                                             "minute": 5, "seconds": 9})"});
        EXPECT_TRUE(Update(time));
        EXPECT_EQ(Provider(time), "TimeApiTimeProvider");
        // exchange returns 3 in the first round and 2 afterwards: the silent publisher costs a
        // failure once, and later the third source answers before its turn comes.
        EXPECT_EQ(errors.size(), std::exchange(failures, 2));
    }
}

TEST_F(RemoteTimeTest, AnAnswerWithoutItsTimeIsAFailure) {
    frame::AllServices::Container().Clear();
    test::Settings region{{"BackConfig", R"({"IsRussianRegion": true})"}};
    RemoteTimeService time({.Vk = web, .Dovrin = web});
    // All sources fail in their own way: JSON without a time, a time of 0, and a text that is no
    // number.
    server.Answer("/method/utils.getServerTime", {.body = R"({"error": 5})"});
    server.Answer("/time/sync.json", {.body = R"({"time": 0})"});
    core->serverTime = "soon";
    EXPECT_FALSE(Update(time));
    EXPECT_FALSE(time.IsLastTryUpdateTimeSuccess());
    // A million times too large for milliseconds, so it must be refused. The value after it,
    // 1741356309000, is spring in milliseconds and is accepted.
    server.Answer("/time/sync.json", {.body = R"({"time": 1741356309000000000})"});
    EXPECT_FALSE(Update(time));
    server.Answer("/time/sync.json", {.body = R"({"time": 1741356309000})"});
    EXPECT_TRUE(Update(time));
    EXPECT_EQ(Provider(time), "DovrinTimeProvider");
}

TEST_F(RemoteTimeTest, TheLocalPublisherAlwaysKnowsTheTime) {
    // Without a core of its own the platform falls back to the local publisher, whose time follows
    // the device clock. No hosts are given, so no other source can answer.
    platform::SetVeskCore(nullptr);
    RemoteTimeService time(RemoteTimeHosts{});
    EXPECT_TRUE(Update(time));
    EXPECT_NEAR(time.UtcNow(), double(engine::Time::DeviceClock()), 2);
    EXPECT_TRUE(errors.empty());
    platform::SetNetworkReachability(Reachability::NotReachable);
    EXPECT_FALSE(Update(time));
}

TEST_F(RemoteTimeTest, AHiddenTimeComesBackWithTheNextLoad) {
    core->serverTime = "1741356309000";
    RemoteTimeService time(RemoteTimeHosts{});
    // There is nothing to hide before the first success, and a time that is already hidden can't
    // be hidden again.
    EXPECT_FALSE(time.TryHideTime());
    ASSERT_TRUE(Update(time));
    EXPECT_TRUE(time.TryHideTime());
    EXPECT_FALSE(time.IsLastTryUpdateTimeSuccess());
    EXPECT_FALSE(time.TryHideTime());
    // No new search is made here: Initialize alone brings the hidden time back.
    time.Initialize({});
    EXPECT_TRUE(time.IsLastTryUpdateTimeSuccess());
    EXPECT_NEAR(time.UtcNow(), spring, 2);
}

TEST_F(RemoteTimeTest, ASearchThatWasGivenUpMovesNoClock) {
    server.Answer("/msp.json", {.headers = {{"Date", "Fri, 07 Mar 2025 14:05:09 GMT"}}, .delay = 0.05f});
    RemoteTimeService time({.BackEnd = web});
    time.Initialize({});
    bool isAnswered = false;
    time.TryUpdateTime([&isAnswered](bool) { isAnswered = true; });
    // The second Initialize gives up the search that is still waiting for the delayed answer. The
    // wait that follows lets this answer arrive, so a leftover callback would show itself.
    time.Initialize({});
    const double start = engine::Time::RealNow();
    RunUntil([start] { return engine::Time::RealNow() > start + 2; });
    EXPECT_FALSE(isAnswered || time.IsLastTryUpdateTimeSuccess());
}

TEST_F(RemoteTimeTest, AnAnswerFromBeforeALookAtAnotherAppIsAskedForAgain) {
    server.Answer("/msp.json", {.headers = {{"Date", "Fri, 07 Mar 2025 14:05:09 GMT"}}});
    RemoteTimeService time({.BackEnd = web});
    time.Initialize({});
    bool isAnswered = false;
    time.TryUpdateTime([&isAnswered](bool isSuccess) { isAnswered = isSuccess; });
    // The first request was made at 14:05:09 by the server's clock, and 600 seconds pass while the
    // game is away. Taking that answer on return would leave the clock ten minutes behind, so a
    // second request is expected.
    engine::Time::SetAway(true);
    engine::Time::Advance(600);
    engine::Time::SetAway(false);
    server.Answer("/msp.json", {.headers = {{"Date", "Fri, 07 Mar 2025 14:15:09 GMT"}}});
    RunUntil([&isAnswered] { return isAnswered; });
    EXPECT_EQ(server.Requests().size(), 2u);
    EXPECT_NEAR(time.UtcNow(), spring + 600, 2);
}

TEST_F(RemoteTimeTest, NoShiftLeavesTheCalendar) {
    core->serverTime = "1741356309000";
    RemoteTimeService time(RemoteTimeHosts{});
    ASSERT_TRUE(Update(time));
    time.SetSaveDebugDeltaTime(true);
    // Both values are near the limits of float but still finite, so the service itself has to keep
    // the date within the calendar.
    for (const float seconds : {3e38f, -3e38f}) {
        time.AddDebugDeltaTime(seconds);
        // Some attributes look 68 years back.
        EXPECT_NO_THROW(frame::TimeSave::FromDate(time.UtcNow()).AddSeconds(-2147483648.0));
        // A newly made service reports the flag too, which shows that it is saved and not just
        // kept in the object.
        EXPECT_EQ(RemoteTimeService(RemoteTimeHosts{}).IsSaveDebugDeltaTime(), true);
        // Without the reset the second shift would start from the first one and not test the lower
        // end by itself.
        time.ResetDebugDeltaTime();
    }
}

TEST_F(OnlineTest, TheMonitorLooksEveryTwoSeconds) {
    NetworkMonitor monitor;
    std::string events;
    auto on = monitor.OnNetworkEnabled.Subscribe([&] { events += '+'; });
    auto off = monitor.OnNetworkDisabled.Subscribe([&] { events += '-'; });
    auto tick = [&](int frames) {
        while (frames-- > 0) monitor.Tick();
    };
    platform::SetNetworkReachability(Reachability::NotReachable);
    // The monitor looks at each 120th tick, two seconds at 60 frames a second. After 119 ticks it
    // has seen nothing; the next one reports the loss.
    tick(119);
    EXPECT_EQ(events, "");
    tick(1);
    platform::SetNetworkReachability(Reachability::ReachableViaCarrierData);
    // The connection is back for 50 ticks and gone again before the next look at tick 240, so no
    // event comes.
    tick(50);
    platform::SetNetworkReachability(Reachability::NotReachable);
    tick(70);
    EXPECT_EQ(events, "-");
    platform::SetNetworkReachability(Reachability::ReachableViaCarrierData);
    tick(120);
    // Going from carrier data to the local network counts as enabled again, hence the second plus.
    platform::SetNetworkReachability(Reachability::ReachableViaLocalNetwork);
    tick(120);
    EXPECT_EQ(events, "-++");
}

TEST_F(OnlineTest, TheInternetIsAskedAndNotOnlyTheDevice) {
    int shown = 0;
    CheckInternetConnection::ShowNoInternet = [&shown] { ++shown; };
    auto ask = [](auto check) {
        std::optional<bool> result;
        check([&result](bool isConnected) { result = isConnected; });
        RunUntil([&result] { return result.has_value(); });
        return result.value_or(false);
    };
    server.Answer("/", {.body = "hello"});
    CheckInternetConnection::Page() = server.Url("/");
    EXPECT_TRUE(ask(CheckInternetConnection::Check));
    // The same 503 counts as connected for the silent check, since a server did reply, but not for
    // Check, which also shows the screen.
    server.Answer("/", {.status = 503});
    EXPECT_TRUE(ask(CheckInternetConnection::CheckSilently));
    EXPECT_EQ(shown, 0);
    EXPECT_FALSE(ask(CheckInternetConnection::Check));
    EXPECT_EQ(shown, 1);
    CheckInternetConnection::Page() = "http://127.0.0.1:1/";
    EXPECT_FALSE(ask(CheckInternetConnection::CheckSilently));
    CheckInternetConnection::Page().clear();
    platform::SetNetworkReachability(Reachability::NotReachable);
    EXPECT_FALSE(ask(CheckInternetConnection::Check));
    EXPECT_EQ(shown, 2);
    // The callback above refers to the local shown, so it must be replaced before this test
    // returns.
    CheckInternetConnection::ShowNoInternet = [] {};
}

TEST_F(OnlineTest, AttributionIsStoredWhenItComesInTime) {
    std::string outcome;
    auto connection = ErrorEvents().Subscribe([&](const ErrorEvent& event) { outcome = event.Message; });
    // Fetches once and returns the stored campaign, network and country as one text. The callback
    // has to come even when the publisher fails or stays silent.
    auto fetch = [] {
        int answers = 0;
        AttributionFetcher::Fetch([&answers] { ++answers; });
        RunUntil([&answers] { return answers == 1; });
        return GameAttributeValues::GetParameterValue("campaign") + "/" +
               GameAttributeValues::GetParameterValue("network") + "/" +
               GameAttributeValues::GetParameterValue("country");
    };
    core->install = {{"", {"Summer", "x"}}};
    core->location = {{"", "LT"}};
    EXPECT_EQ(fetch(), "summer/x/lt");
    // An empty campaign and network are reported as a failure and leave the stored pair alone,
    // while the country is still updated.
    core->install = {{"", {"", ""}}};
    core->location = {{"", "PT"}};
    EXPECT_EQ(fetch(), "summer/x/pt");
    EXPECT_EQ(outcome, "LOG AttributionFetcher: Fetch failed: Publisher returned empty campaign and network");
    core->install = {{"", {"Summer", "x"}}};
    core->hasNoLocation = true;
    EXPECT_EQ(fetch(), "summer/x/pt");
    EXPECT_EQ(outcome, "LOG AttributionFetcher: Fetch failed: the publisher did not answer");
    core->install.reset();
    // Nothing answers the install request now, so the fetch ends by its timeout and the stored
    // values stay.
    EXPECT_EQ(fetch(), "summer/x/pt");
    EXPECT_NE(outcome.find("TimeoutException"), outcome.npos) << outcome;

    AttributionOverrideRepository().Set("C", "N");
    EXPECT_EQ(fetch(), "c/n/pt");
    AttributionOverrideRepository().Clear();
    // Clearing the override leaves campaign and network empty; summer and x don't come back.
    EXPECT_EQ(fetch(), "//pt");
}

// Keeps the callbacks instead of calling them, so a test decides when an ad ends, with which
// result, and even whether it reports twice.
struct FakeAds : IFullScreenAds {
    std::function<void(RewardedAdResult)> rewarded;
    std::function<void(InterstitialAdResult)> interstitial;
    void TryShowRewardedVideo(const std::string&, std::function<void(RewardedAdResult)> callback,
                              AdReward) override {
        rewarded = callback;
    }
    void TryShowInterstitialVideo(const std::string&,
                                  std::function<void(InterstitialAdResult)> callback) override {
        interstitial = callback;
    }
};

// Writes down the calls in order, so a test can compare the whole sequence as one text, and keeps
// the callback as the player's tap on retry.
struct FakeScreen : INoInternetScreen {
    std::string calls;
    std::function<void()> retry;
    void Show(std::function<void()> callback) override { calls += "show ", retry = callback; }
    void ShowBlocking(std::function<void()> callback, bool isRetryFailure) override {
        calls += isRetryFailure ? "again " : "block ";
        retry = callback;
    }
    void Hide() override { calls += "hide "; }
};

class GameplayAccessTest : public OnlineTest {
  protected:
    // Saved in capitals while the settings list summer, so the match must ignore case.
    void RequireInternet() { frame::SavedStringWrapper("campaign") = "SUMMER"; }

    GameplayAccessTest() {
        frame::AllServices::Container().Clear();
        online.emplace(std::initializer_list<std::pair<const std::string, std::string>>{
            {"GeneralParams", R"({"CampaignsRequiringInternet": ["winter", "summer"]})"}});
        time = &frame::AllServices::Container().RegisterSingle<frame::IRemoteTimeService>(
            std::make_unique<RemoteTimeService>(RemoteTimeHosts{}));
    }

    // Optional so that it can be built in the constructor's body, after the container has been
    // cleared.
    std::optional<test::Settings> online;
    frame::IRemoteTimeService* time;
    FakeAds ads;
    FakeScreen screen;
    bool isConnected = false;
    // Declared last because it takes ads by reference and its lambdas use screen and isConnected;
    // it is also destroyed before them. The connection check answers inside the call.
    GameplayAccessController access{ads, [this]() -> FakeScreen& { return screen; },
                                    [this](auto result) { result(isConnected); }};
};

TEST_F(GameplayAccessTest, PlayNeedsATrustedTimeForSomePlayersOnly) {
    EXPECT_TRUE(access.TryAllowGameplay({}));
    RequireInternet();
    EXPECT_FALSE(access.TryAllowGameplay({}));
    EXPECT_EQ(screen.calls, "show ");
    core->serverTime = "1741356309000";
    time->Initialize({});
    // Needs no RunUntil, because FakeCore answers inside the call and the time is known when it
    // returns.
    time->TryUpdateTime([](bool) {});
    EXPECT_TRUE(access.TryAllowGameplay({}));
}

TEST_F(GameplayAccessTest, OneAdAtATimeAndEachEndsOnce) {
    std::string ends;
    auto end = [&ends](bool isRewarded) { ends += isRewarded ? 'r' : 'n'; };
    EXPECT_TRUE(access.TryShowRewarded("a", end, {}));
    EXPECT_FALSE(access.TryShowRewarded("b", end, {}));
    EXPECT_FALSE(access.TryShowInterstitial("c", {}));
    ads.rewarded(RewardedAdResult::RewardEarned);
    // The second report for the same ad must be ignored, or ends would hold another r.
    ads.rewarded(RewardedAdResult::RewardEarned);
    EXPECT_TRUE(access.TryShowInterstitial("c", {}));
    ads.interstitial(InterstitialAdResult::Failed);
    EXPECT_TRUE(access.TryShowRewarded("d", end, {}));
    ads.rewarded(RewardedAdResult::NotReady);
    EXPECT_EQ(ends, "rn");
    EXPECT_EQ(screen.calls, "");
}

TEST_F(GameplayAccessTest, AMissingAdHoldsUpWhoMustBeOnline) {
    RequireInternet();
    int ends = 0;
    access.TryShowRewarded("a", [&ends](bool isRewarded) { ends += isRewarded ? 100 : 1; }, {});
    ads.rewarded(RewardedAdResult::Failed);
    // Still offline, so the retry shows the blocking screen again. The ad has not ended yet, which
    // is why the interstitial below is refused.
    screen.retry();
    EXPECT_EQ(ends, 0);
    EXPECT_FALSE(access.TryShowInterstitial("b", {}));
    isConnected = true;
    screen.retry();
    // Exactly 1 means one end without a reward; a reward would have added 100.
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(screen.calls, "block again hide ");

    access.TryShowInterstitial("b", [&ends] { ++ends; });
    // With a connection a missing ad ends at once and no screen is shown, so calls stays as it
    // was.
    ads.interstitial(InterstitialAdResult::NotReady);
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(screen.calls, "block again hide ");
}

}  // namespace
