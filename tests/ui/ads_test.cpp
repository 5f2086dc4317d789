/*
 * Drives the rewarded button and the banner layout against a local ad provider, with real ad and
 * analytics services in the container. The fixture catches the callback that ends an ad, so a test
 * decides when a video closes. Banner tests build a bar, hand it to a BannerSetter and let time
 * pass, then compare the bar's height above the bottom with what the ad service reports.
 */
#include "ui/ads.h"

#include "frame/constants.h"
#include "platform/local_ads.h"
#include "services/ads/ad_service.h"
#include "services/ads/ads_constants.h"
#include "ui/screen.h"

namespace ui {
namespace {

constexpr char Config[] = R"({"AdInitialData": {"BannerKey": "strip"},
    "BannerConfiguration": {"_placements": [{"Placement": "merge_banner_show", "Preset": ""}]},
    "RewardedConfiguration": {"_placements": [{"Placement": 1, "IsOn": ""}]}})";

class AdsOnScreen : public Screen {
  protected:
    // Takes the events and drops them, so the analytics service can run without sending anything.
    struct NoBackend : platform::IAnalyticsBackend {
        void Send(const platform::AnalyticsEvent&) override {}
    };
    AdsOnScreen() {
        // Keeps the ad's end for the test to call instead of drawing the ad. The lambda holds
        // this, so it must not outlive the fixture.
        platform::LocalAds::Screen.Show = [this](const platform::LocalAds::TestAd& ad) { end = ad.Ended; };
        auto& all = frame::AllServices::Container();
        // Analytics goes in first because the ad service is built with a reference to it.
        auto& analytics = all.RegisterSingle<services::IAnalyticsService>(
            std::make_unique<services::AnalyticsService>(std::make_unique<NoBackend>()));
        ads = &all.RegisterSingle<services::IAdService>(std::make_unique<services::AdService>(
            analytics, std::make_unique<platform::LocalAds>(platform::LocalAds::Behaviour{})));
    }
    // Screen is static and would otherwise keep a lambda pointing at a destroyed fixture.
    ~AdsOnScreen() override { platform::LocalAds::Screen = {}; }

    services::IAdService* ads;
    // Empty until the first ad is shown; calling it before that would throw.
    std::function<void(platform::LocalAds::End)> end;
    Node& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Canvas");
};

TEST_F(AdsOnScreen, TheRewardedButtonWaitsForItsAd) {
    int clicks = 0;
    auto& button = AddRewardedButton(canvas, engine::Place::Center({}, {360, 138}), "Free", [&] {
        ++clicks;
        ads->ShowRewardedVideo([](bool) {}, "hints");
    });
    // Two faces of one button: the first shows while an ad can be started, the second while it
    // can't.
    Node &ready = *button.GetNode().Find("Ready"), &waiting = *button.GetNode().Find("Picture");
    Pass(0.5f);
    Tap(button.GetNode());
    EXPECT_EQ(clicks, 1);
    EXPECT_FALSE(ready.IsActive());
    EXPECT_TRUE(waiting.IsActive());
    Show("rewarded_waiting");
    Pass(0.5f);
    Tap(button.GetNode());
    EXPECT_EQ(clicks, 1) << "no ad is ready while one runs";
    end(platform::LocalAds::End::ClosedEarly);
    Pass(0.1f);
    EXPECT_TRUE(ready.IsActive());
    EXPECT_FALSE(waiting.IsActive());
    // The reward of the skipped ad may still come, so there can't be another one yet.
    Tap(button.GetNode());
    EXPECT_TRUE(ready.IsActive());
    // With the 0.1 seconds above, 1.6 seconds have gone since the ad closed, and a tap can start
    // the next one.
    Pass(1.5f);
    Tap(button.GetNode());
    EXPECT_TRUE(waiting.IsActive());
}

TEST_F(AdsOnScreen, TheBannerComesTogetherWithItsRoomWhenAdFreeTimeEnds) {
    auto& bar = canvas.AddChild("Bar", engine::Place::At({0.5f, 0}, {0, 30}, {1000, 100}));
    ads->Initialize(std::make_shared<const config::AdsConfig>(frame::FromJson<config::AdsConfig>(Config)));
    // A static flag, so it outlives this test unless it is put back to false, as happens below.
    services::AdsConstants::IsNoAdsInfinity = true;
    canvas.Add<BannerSetter>("merge_banner_show", std::vector<BannerSetter::Target>{{bar, {0, 60}, {0, 30}}});
    EXPECT_FALSE(ads->TryShowBanner("merge_banner_show"));
    Pass(2);
    EXPECT_EQ(bar.AnchoredPosition().y, 30);
    services::AdsConstants::IsNoAdsInfinity = false;
    // Nobody asks for the banner again here: it has to come by itself once the flag is down, and
    // the bar has to move with it.
    Pass(2);
    EXPECT_GT(bar.AnchoredPosition().y, 30);
    EXPECT_GT(ads->CoveredHeight(), 0);
}

TEST_F(AdsOnScreen, TheFirstBannerOfAPlayersProgressWaitsForTheNextScene) {
    auto& bar = canvas.AddChild("Bar", engine::Place::At({0.5f, 0}, {0, 30}, {1000, 100}));
    auto config = frame::FromJson<config::AdsConfig>(Config);
    // The limit is the present count, so the condition is false now and true after one more level.
    // With 4 levels done it reads "level > 4", which 5 meets. Reading the count keeps the test
    // independent of levels counted earlier.
    config.BannerConfiguration._placements[0].Preset =
        "level > " + std::to_string(frame::Constants::ActualNumberOfLevelsComplete());
    ads->Initialize(std::make_shared<const config::AdsConfig>(config));
    canvas.Add<BannerSetter>("merge_banner_show", std::vector<BannerSetter::Target>{{bar, {0, 60}, {0, 30}}});
    Pass(2);
    frame::Constants::IncrementActualNumberOfLevelsComplete();
    Pass(3);
    EXPECT_EQ(ads->CoveredHeight(), 0) << "it would come in the middle of the book's finale";
    EXPECT_EQ(bar.AnchoredPosition().y, 30);
    // The condition has held since the increment, but it takes this explicit request, as a new
    // scene would make, to bring the banner.
    EXPECT_TRUE(ads->TryShowBanner("merge_banner_show"));
    Pass(2);
    EXPECT_GT(ads->CoveredHeight(), 0);
    EXPECT_GT(bar.AnchoredPosition().y, 30);
}

TEST_F(AdsOnScreen, TheBannerPushesTheBottomUp) {
    auto& bar = canvas.AddChild("Bar", engine::Place::At({0.5f, 0}, {0, 30}, {1000, 100}));
    // The setter is added before the service has its config and must leave the bar at its resting
    // 30 until then.
    canvas.Add<BannerSetter>("merge_banner_show", std::vector<BannerSetter::Target>{{bar, {0, 60}, {0, 30}}});
    Pass(0.1f);
    EXPECT_EQ(bar.AnchoredPosition().y, 30);
    ads->Initialize(std::make_shared<const config::AdsConfig>(frame::FromJson<config::AdsConfig>(Config)));
    ads->ShowBanner();
    Pass(3);
    EXPECT_GT(ads->BannerOffset(), 0);
    // The offset is measured on the banner's scale and the bar on a canvas 1080 wide, hence the
    // proportion.
    EXPECT_FLOAT_EQ(bar.AnchoredPosition().y, ads->BannerOffset() * 1080 / ads->BannerWidth());

    // The same proportion with plain numbers: 150 * 720 / 1080 = 100.
    EXPECT_FLOAT_EQ(BannerSetter::ConvertBannerHeightToLocalUnits(150, 1080, 720), 100);
    // With no banner height the position comes back unchanged.
    EXPECT_EQ(BannerSetter::CalculateBannerActivePosition({3, 7}, 0), Vec2(3, 7));
}

}  // namespace
}  // namespace ui
