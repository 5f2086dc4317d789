/*
 * Drives the ad service with a fake ad network and a clock the test moves, and checks that each
 * request is answered once and at the right time. The fixture registers sign-in, cloud, analytics
 * and ads in the shared container, then hands the service its configuration. A test asks for an
 * ad, plays the network's part by raising notices on the fake, and reads the answers collected in
 * the fixture. Later tests cover the banner and the time bought without ads, which is kept both on
 * the device and in the account.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "config/remote_time_service.h"
#include "frame/time_calculates.h"
#include "platform/local_games_service.h"
#include "services/ads/ad_service.h"
#include "services/ads/ads_constants.h"
#include "services/cloud/authenticator_service.h"
#include "services/cloud/remote_cloud_service.h"
#include "support/settings.h"
#include "support/temporary_folder.h"
#include "world.h"

using namespace services;
using frame::TimeSave;
using platform::AdFormat;
using testing::ElementsAre;

namespace {

// Both rows for "rare" ask for a longer gap than the 121.5 seconds the first test waits, so "rare"
// is held back there while "core" is free. "break" is the placement marked as an ad break.
constexpr char Config[] = R"({
    "AdInitialData": {"BannerKey": "strip", "InterstitialsCountForNoAdsOffer": 2},
    "BannerConfiguration": {"_placements": [{"Placement": "board", "Preset": ""}, {"Placement": "off"}]},
    "InterstitialConfiguration": {"_placements": [
        {"Placement": "core", "Preset": ""}, {"Placement": "rare", "Preset": ""},
        {"Placement": "break", "IsAdBreak": true, "Preset": ""}, {"Placement": "off", "Preset": "false"}]},
    "RewardedConfiguration": {"_placements": [{"Placement": 1, "IsOn": ""}, {"Placement": 2}],
                              "_defaultPreset": {"IsResetGapCondition": "false"}},
    "AdsGapConditions": [{"Seconds": 999, "Placement": "rare", "Condition": "false"},
                         {"Seconds": 300, "Placement": "rare"}]})";

/// Ads that do what the test says.
struct FakeAds : platform::IAds {
    bool isInitialized = true, isReady = true, starts = true, throws = false;
    // Keeps each ad with its callbacks, so a test can still call those of an earlier request after
    // it has ended.
    std::vector<FullScreenAd> shown;
    int loads = 0;
    bool isBannerVisible = false;

    bool IsInitialized() const override { return isInitialized; }
    bool IsReady(AdFormat) const override { return isReady; }
    bool TryShow(FullScreenAd ad) override {
        // Thrown before the ad is recorded, so a show that throws leaves no entry in the list.
        if (throws) throw std::runtime_error("no ads today");
        shown.push_back(ad);
        // A refused start also calls OnClosed before it returns false. The service thus hears of
        // the end twice and has to answer once.
        if (!starts) ad.OnClosed();
        return starts;
    }
    void LoadBanner(const std::string&) override { ++loads; }
    void ShowBanner() override { isBannerVisible = true; }
    void HideBanner() override { isBannerVisible = false; }
    Size BannerSize() const override { return {}; }
    float AdaptiveBannerHeight(float) const override { return 0; }
    void ShowMediationDebugger() override {}

    // The usual order of an ending, the callback first and the general notice second. Needs at
    // least one ad in the list.
    void Close() {
        shown.back().OnClosed();
        Hidden.Raise(shown.back().Format);
    }
};

// Builds the services in the order of their needs: the cloud takes the authenticator and the ad
// service takes analytics. Signing in comes before the cloud is initialized.
class AdsTest : public testing::Test {
  protected:
    struct NoBackend : platform::IAnalyticsBackend {
        void Send(const platform::AnalyticsEvent&) override {}
    };

    AdsTest() {
        auto& services = frame::AllServices::Container();
        auto games = std::make_shared<platform::LocalGamesService>(folder.Path(),
                                                                   platform::LocalGamesService::Behaviour{});
        auto& authenticator =
            services.RegisterSingle<IAuthenticatorService>(std::make_unique<AuthenticatorService>(games));
        cloud = &services.RegisterSingle<IRemoteCloudService>(
            std::make_unique<RemoteSavedValuesService>(games, authenticator));
        auto& analytics = services.RegisterSingle<IAnalyticsService>(
            std::make_unique<AnalyticsService>(std::make_unique<NoBackend>()));
        auto owned = std::make_unique<FakeAds>();
        // Taken before ownership moves to the service, and valid for as long as the service lives.
        ads = owned.get();
        service =
            &services.RegisterSingle<IAdService>(std::make_unique<AdService>(analytics, std::move(owned)));
        service->Initialize(
            std::make_shared<const config::AdsConfig>(frame::FromJson<config::AdsConfig>(Config)));
        authenticator.Authenticate({});
        cloud->Initialize({});
        world.Pass();
    }

    using Interstitial = InterstitialAdResult;
    using Rewarded = RewardedAdResult;
    // The answer may come during the call or much later, so this returns nothing and the callback
    // adds to the list.
    void AskInterstitial(const char* placement) {
        service->TryShowInterstitialVideo(placement,
                                          [this](Interstitial result) { interstitials.push_back(result); });
    }
    // For requests that are answered at once. Where the ad really starts, the last entry would be
    // an older answer, or there would be none to read, so use AskInterstitial there.
    Interstitial Answer(const char* placement) {
        AskInterstitial(placement);
        return interstitials.back();
    }
    void AskRewarded() {
        service->TryShowRewardedVideo("hints_offer", [this](Rewarded result) { rewards.push_back(result); });
    }

    test::World world;
    test::Settings settings;
    test::TemporaryFolder folder;
    IRemoteCloudService* cloud;
    FakeAds* ads;
    AdService* service;
    std::vector<Interstitial> interstitials;
    std::vector<Rewarded> rewards;
};

TEST_F(AdsTest, AnInterstitialWaitsForItsPlacementsGap) {
    // At this point the gap still holds "core" back. One second later it has passed, which shows
    // below as NotReady instead of NotRequired: the gap is looked at before the network.
    world.Pass(120.5);
    EXPECT_EQ(Answer("core"), Interstitial::NotRequired);
    world.Pass(1);
    EXPECT_EQ(Answer("unlisted"), Interstitial::NotRequired);
    EXPECT_EQ(Answer("off"), Interstitial::NotRequired);
    EXPECT_EQ(Answer("rare"), Interstitial::NotRequired);
    ads->isReady = false;
    EXPECT_EQ(Answer("core"), Interstitial::NotReady);
    ads->isReady = true;
    // Emptied so that the next check proves that a started ad gives no answer until it closes.
    interstitials.clear();
    AskInterstitial("core");
    EXPECT_THAT(interstitials, ElementsAre());
    EXPECT_EQ(Answer("core"), Interstitial::Busy);
    ads->Close();
    EXPECT_EQ(interstitials.back(), Interstitial::Closed);
    // The show that just closed has started the gap again.
    EXPECT_EQ(Answer("core"), Interstitial::NotRequired);

    // Opens the gap even for "rare", with its far longer wait.
    service->ResetGap();
    AskInterstitial("rare");
    ads->Close();
    EXPECT_EQ(interstitials.back(), Interstitial::Closed);
    // The two shows that closed, without the requests that were turned away.
    EXPECT_EQ(AdsConstants::InterstitialViewsCount, 2);
    service->SetDefaultGap();
    world.Pass(240);
    EXPECT_EQ(Answer("core"), Interstitial::NotRequired);
    EXPECT_EQ(service->Gap(), 0);
}

TEST_F(AdsTest, EveryShowEndsOnceInWhateverOrderItsNoticesCome) {
    int offers = 0;
    auto connection = service->NoAdsOfferDue.Subscribe([&] { ++offers; });
    // The first ending closes and then hides. In the second, Hidden alone gives no answer and
    // OnClosed has to follow. In the third, the failure settles the answer, and the closing after
    // it adds nothing.
    const std::vector<std::pair<std::function<void()>, Interstitial>> endings{
        {[&] { ads->Close(); }, Interstitial::Closed},
        {[&] {
             ads->Hidden.Raise(AdFormat::Interstitial);
             EXPECT_THAT(interstitials, ElementsAre());
             ads->shown.back().OnClosed();
         },
         Interstitial::Closed},
        {[&] {
             ads->DisplayFailed.Raise(AdFormat::Rewarded);
             ads->DisplayFailed.Raise(AdFormat::Interstitial);
             ads->Close();
         },
         Interstitial::Failed},
    };
    for (const auto& [end, result] : endings) {
        service->ResetGap();
        interstitials.clear();
        AskInterstitial("core");
        end();
        EXPECT_THAT(interstitials, ElementsAre(result));
    }
    // Two of the three shows closed, which reaches the configured count of 2 once. The failed one
    // does not count.
    EXPECT_EQ(offers, 1);
    ads->starts = false;
    service->ResetGap();
    EXPECT_EQ(Answer("core"), Interstitial::Failed);
    // No ResetGap is needed before this request: the failed show did not start the gap, so the
    // call gets as far as the throwing network.
    ads->throws = true;
    EXPECT_THROW(AskInterstitial("core"), std::runtime_error);
    // One answer is left from the loop, one is the refused start, and one belongs to the show that
    // threw. The exception reaches the caller, yet the request still ends with an answer.
    EXPECT_EQ(interstitials.size(), 3u);
}

// The announcement gets the real show as a function and decides when to call it. Placements that
// are no ad break pass through it too, with the flag false, and it also hears how the show ended.
TEST_F(AdsTest, AnAdBreakIsAnnouncedFirst) {
    struct : IAdBreak {
        void Show(bool isAdBreak, std::function<void()> showAd) override {
            log += isAdBreak ? "announced " : "at once ";
            show = showAd;
        }
        void InterstitialClosed() override {
            log += "closed ";
            // An error here must not cost the caller its answer: Closed is still expected below.
            throw std::runtime_error("a reward that cannot be given");
        }
        void InterstitialFailed() override { log += "failed "; }
        std::string log;
        std::function<void()> show;
    } announcement;
    service->AdBreak = [&] { return &announcement; };
    service->ResetGap();
    AskInterstitial("break");
    EXPECT_TRUE(ads->shown.empty());
    // The request counts as running from the announcement on, before the network has been asked
    // for anything.
    EXPECT_EQ(Answer("core"), Interstitial::Busy);
    announcement.show();
    ads->Close();
    EXPECT_EQ(interstitials.back(), Interstitial::Closed);
    service->ResetGap();
    AskInterstitial("core");
    ads->starts = false;
    announcement.show();
    EXPECT_EQ(announcement.log, "announced closed at once failed ");
}

// After closing, a reward is waited for briefly: one that comes 0.5 seconds later still counts,
// and after 1.2 seconds the answer is ClosedWithoutReward. Each callback belongs to its own
// request, so the second ad's repeated reward does not pay for the third.
TEST_F(AdsTest, ARewardMayComeAMomentAfterTheEnd) {
    AskRewarded();
    AskRewarded();
    EXPECT_THAT(rewards, ElementsAre(Rewarded::Busy));
    ads->shown[0].OnRewarded();
    ads->Close();
    AskRewarded();
    ads->Close();
    world.Pass(0.5);
    ads->shown[1].OnRewarded();
    AskRewarded();
    ads->shown[1].OnRewarded();  // again, for a request that is over
    ads->Close();
    world.Pass(1.2);
    // Too late, as this request has been answered already, so it adds nothing to the list.
    ads->shown[2].OnRewarded();
    AskRewarded();
    ads->DisplayFailed.Raise(AdFormat::Rewarded);
    ads->isReady = false;
    AskRewarded();
    EXPECT_THAT(rewards, ElementsAre(Rewarded::Busy, Rewarded::RewardEarned, Rewarded::RewardEarned,
                                     Rewarded::ClosedWithoutReward, Rewarded::Failed, Rewarded::NotReady));
    // Only the two earned rewards count as views.
    EXPECT_EQ(AdsConstants::RewardViewsCount, 2);
    EXPECT_TRUE(service->IsRewardOn(AdRewardPlacement::auto_paste));
    EXPECT_TRUE(service->IsRewardOn(AdRewardPlacement::unbubble_for_reward));
    EXPECT_FALSE(service->IsRewardOn(AdRewardPlacement::gem_pack_rewarded));
}

// The wait doubles from 2 seconds up to 64 and stays there.
TEST_F(AdsTest, TheBannerIsAskedForAgainAfterLongerAndLongerWaits) {
    EXPECT_FALSE(service->TryShowBanner("off"));
    EXPECT_TRUE(service->TryShowBanner("board"));
    EXPECT_EQ(ads->loads, 1);
    int loads = 1;
    for (double wait : {2, 4, 8, 16, 32, 64, 64}) {
        // Two failures in a row still lead to one new load. Half a second before the wait is over
        // nothing has been asked for, and half a second after it there is exactly one more load.
        ads->BannerLoadFailed.Raise();
        ads->BannerLoadFailed.Raise();
        world.Pass(wait - 0.5);
        EXPECT_EQ(ads->loads, loads) << wait;
        world.Pass(1);
        EXPECT_EQ(ads->loads, ++loads) << wait;
    }
    ads->BannerLoaded.Raise();
    EXPECT_TRUE(ads->isBannerVisible);
    // Once a banner has loaded, a failure starts no new load, even after 70 seconds, which is more
    // than the longest wait.
    ads->BannerLoadFailed.Raise();
    world.Pass(70);
    EXPECT_EQ(ads->loads, loads);
}

TEST_F(AdsTest, TheBannerFollowsTheNewestPopUpThatIsOpen) {
    // Only the addresses matter: each stands for one open pop-up, so they must be two separate
    // objects.
    const int shop = 0, energy = 0;
    service->ShowBanner();
    ads->BannerLoaded.Raise();
    auto* states = frame::PopUpSurroundings::Banner();
    states->RegisterShowBanner(&energy);
    states->RegisterHideBanner(&shop);
    EXPECT_FALSE(ads->isBannerVisible);
    states->UndoBannerState(&energy);
    EXPECT_FALSE(ads->isBannerVisible) << "the shop is still open";
    // The scene's own wish is remembered but cannot override the open shop. It takes effect when
    // the last pop-up is undone.
    service->HideBanner();
    service->ShowBanner();
    EXPECT_FALSE(ads->isBannerVisible);
    states->UndoBannerState(&shop);
    EXPECT_TRUE(ads->isBannerVisible);

    service->HideBanner();
    // A pop-up can bring back a banner only where the scene itself wants one.
    states->RegisterShowBanner(&shop);
    EXPECT_FALSE(ads->isBannerVisible) << "the scene has none";
}

TEST_F(AdsTest, NoAdsFreesOfEverythingButRewardedAds) {
    service->ShowBanner();
    ads->BannerLoaded.Raise();
    AdsConstants::AddAdsDuration(60);
    service->NoAdsPurchased();
    EXPECT_FALSE(ads->isBannerVisible);
    service->ShowBanner();
    EXPECT_FALSE(ads->isBannerVisible);
    // With the gap opened, NotRequired can come only from the freedom from ads.
    service->ResetGap();
    EXPECT_EQ(Answer("core"), Interstitial::NotRequired);
    EXPECT_TRUE(service->IsRewardedReady());

    // Time bought early is added to what is left: 30 of the 60 seconds remain, and 60 more make
    // 90.
    world.Pass(30);
    AdsConstants::AddAdsDuration(60);
    EXPECT_NEAR(AdsConstants::NoAdsRemainingTime(), 90, 1);
    world.Pass(91);
    EXPECT_FALSE(AdsConstants::HasNoAds());
    // After the end has passed, the new time counts from now and not from the old end, so 60
    // seconds remain.
    AdsConstants::AddAdsDuration(60);
    EXPECT_NEAR(AdsConstants::NoAdsRemainingTime(), 60, 1);
    service->ShowBanner();
    AdsConstants::ActivateInfinityNoAds();
    // Longer than the 60 seconds bought, so it is the endless purchase that still holds.
    world.Pass(100);
    EXPECT_TRUE(service->IsNoAds());
}

// Plays offline with the device's clock far ahead, far behind or right, then starts again online
// with the clock put back. Seconds bought offline must be worth the same in all three cases.
TEST_F(AdsTest, AWrongClockNeitherGivesNorTakesFreedomFromAds) {
    auto& network = frame::AllServices::Container().RegisterSingle<frame::IRemoteTimeService>(
        std::make_unique<config::RemoteTimeService>(frame::TimeUtils::Now()));
    const std::string key = "NoAdsExpiredDateTimeSave";
    // Stands for a new start of the game. The lead is added to the device's clock, so a second
    // call with the opposite sign undoes the first.
    auto start = [&](bool isOnline, int64_t lead) {
        engine::Time::ShiftDeviceClock(lead);
        frame::TimeUtils::Reset();
        // The cast to void gives both branches the same type.
        isOnline ? network.Initialize({}) : void(network.TryHideTime());
        AdsConstants::IsRestored = true;
        AdsConstants::Initialize();
        AdsConstants::BeginUnconfirmed();
    };
    constexpr int Day = engine::Time::SecondsInDay;
    // The cast comes first because 74 * 365 * 86,400 is 2,333,664,000, more than a 32-bit int can
    // hold.
    for (const int64_t lead : {int64_t(74) * 365 * Day, int64_t(-30) * Day, int64_t(0)}) {
        SCOPED_TRACE(lead);
        start(false, lead);
        EXPECT_FALSE(AdsConstants::HasNoAds());
        start(true, -lead);
        EXPECT_FALSE(AdsConstants::HasNoAds()) << "nothing was bought";
        EXPECT_EQ(cloud->GetString(key), "");
    }
    // Carried through the rounds, since what was left before is kept. Each round adds two
    // purchases of 7 days less the 100 seconds played, which is 1,209,500 seconds.
    double left = 0;
    for (const int64_t lead : {int64_t(74) * 365 * Day, int64_t(-30) * Day, int64_t(0)}) {
        SCOPED_TRACE(lead);
        start(false, lead);
        for (int i = 0; i < 2; ++i) AdsConstants::AddAdsDuration(7 * Day);
        world.Pass(100);
        EXPECT_TRUE(AdsConstants::HasNoAds());
        frame::TimeCalculates::SaveLeaveTime();
        start(true, -lead);
        left += 14 * Day - 100;
        EXPECT_NEAR(AdsConstants::NoAdsRemainingTime(), left, 5);
        // The account must hold the very date that the device has saved.
        EXPECT_EQ(cloud->GetString(key), frame::ToJson(frame::SavedTimeSaveWrapper(key).Value()));
    }
}

// Uses a service of its own outside the container, because the fixture's network is ready from the
// start. WhenStarted is called before Initialized is raised, so the callback has to be kept until
// then.
TEST_F(AdsTest, WhoeverWaitsForAdsIsToldWhenTheyStartLate) {
    auto owned = std::make_unique<FakeAds>();
    FakeAds& late = *owned;
    late.isInitialized = false;
    AdService waiting(frame::Service<IAnalyticsService>(), std::move(owned));
    waiting.Initialize(std::make_shared<const config::AdsConfig>(frame::FromJson<config::AdsConfig>(Config)));
    bool isTold = false;
    waiting.WhenStarted([&isTold] { isTold = true; });
    late.Initialized.Raise();
    EXPECT_TRUE(isTold);
    waiting.ShowBanner();
    late.BannerLoaded.Raise();
    EXPECT_TRUE(late.isBannerVisible);
}

TEST_F(AdsTest, TheDeviceAndTheAccountAgreeOnTheLaterEnd) {
    AdsConstants::IsRestored = true;
    const std::string key = "NoAdsExpiredDateTimeSave";
    // The later end is on the account's side first and on the device's side second. Both times 500
    // seconds remain, and the account is given that date.
    for (auto [local, account] : {std::pair{100, 500}, {500, 100}}) {
        auto now = frame::TimeUtils::NowTime();
        AdsConstants::Save(now.AddSeconds(local));
        cloud->SetString(key, frame::ToJson(now.AddSeconds(account)));
        AdsConstants::Initialize();
        EXPECT_NEAR(AdsConstants::NoAdsRemainingTime(), 500, 1);
        EXPECT_EQ(cloud->GetString(key), frame::ToJson(now.AddSeconds(500)));
    }
    // A date that cannot be read leaves the device's 500 seconds as they are, while the account's
    // "True" wins over the device's 0.
    cloud->SetString(key, "no date");
    cloud->SetString("IsNoAdsInfinity", "True");
    frame::SavedIntWrapper("IsNoAdsInfinity") = 0;
    AdsConstants::Initialize();
    EXPECT_NEAR(AdsConstants::NoAdsRemainingTime(), 500, 1);
    EXPECT_TRUE(AdsConstants::IsNoAdsInfinity);
    EXPECT_EQ(engine::Preferences::GetInt("no_ads"), 1);
    AdsConstants::ClearAll();
    EXPECT_FALSE(AdsConstants::HasNoAds());
}

}  // namespace
