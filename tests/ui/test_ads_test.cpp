/*
 * Runs the local ads by tapping their buttons and reads the outcome from a log. The callbacks
 * given to TryShow and the events of the ads write to the same string, so one comparison proves
 * both what happened and in which order.
 */
#include "ui/test_ads.h"

#include "platform/local_ads.h"
#include "ui/screen.h"

using platform::AdFormat;
using platform::LocalAds;

namespace {

/// The local ads as a player meets them, drawn and tapped for real.
class TestAdsTest : public Screen {
  protected:
    TestAdsTest() {
        ui::DrawTestAds();
        connections.push_back(ads.Hidden.Subscribe([this](AdFormat) { log += "hidden "; }));
        connections.push_back(ads.DisplayFailed.Subscribe([this](AdFormat) { log += "failed "; }));
        connections.push_back(ads.BannerLoaded.Subscribe([this] { ads.ShowBanner(); }));
    }
    // Screen is static and would outlive this test, so it is emptied for the next one.
    ~TestAdsTest() override { LocalAds::Screen = {}; }

    void TapAt(engine::Vec2 canvas) {
        engine::Input::PointerDown(1, canvas);
        Pass(0.03f);
        engine::Input::PointerUp(1);
        Pass(0.05f);
    }
    void Begin(AdFormat format) {
        log.clear();
        ASSERT_TRUE(ads.TryShow(
            {format, "hints_offer", {}, [this] { log += "reward "; }, [this] { log += "closed "; }}));
        Pass(0.5f);
    }

    LocalAds ads{{.Seconds = 2}};
    std::string log;
    // Declared last, so that the subscriptions end before the log and the ads they use.
    std::vector<engine::Connection> connections;
};

constexpr engine::Vec2 Cross{984, 1814}, Skip{310, 265}, Fail{770, 265};

TEST_F(TestAdsTest, AnAdIsWatchedSkippedOrFails) {
    Begin(AdFormat::Rewarded);
    Show("ad_running");
    EXPECT_FALSE(ads.IsReady(AdFormat::Interstitial));
    // Only half a second of the two has passed, so the cross does nothing yet; Pass(2) then goes
    // beyond the end.
    TapAt(Cross);
    EXPECT_EQ(log, "");
    Pass(2);
    Show("ad_watched");
    TapAt(Cross);
    EXPECT_EQ(log, "reward closed hidden ");

    Begin(AdFormat::Rewarded);
    TapAt(Skip);
    EXPECT_EQ(log, "closed hidden ");
    Begin(AdFormat::Rewarded);
    TapAt(Fail);
    EXPECT_EQ(log, "failed ");
    EXPECT_TRUE(ads.IsReady(AdFormat::Interstitial));
}

TEST_F(TestAdsTest, TheBannerTakesRoomAtTheBottom) {
    EXPECT_EQ(ads.BannerSize().Height, 0);
    ads.LoadBanner("key");
    Pass(0.1f);
    Show("banner");
    EXPECT_GT(ads.BannerSize().Height, 100);
    EXPECT_TRUE(engine::InterfaceAt({540, ads.BannerSize().Height - 10}));
    ads.HideBanner();
    Pass(0.1f);
    EXPECT_FALSE(engine::InterfaceAt({540, ads.BannerSize().Height - 10}));
}

}  // namespace
