/*
 * Checks what is remembered about a player: the first start, the revenue and the ads seen. Each
 * test opens a World, which empties the preferences and stops the clock, so time moves only
 * through Advance.
 */
#include "services/publisher/vesk_user_data.h"

#include <gmock/gmock.h>

#include "services/analytics/sources.h"
#include "world.h"

using namespace services;
using platform::AdFormat;

namespace {

constexpr int Day = 86400;

TEST(VeskUserData, TheFirstStartIsRemembered) {
    test::World world;
    EXPECT_EQ(VeskUserData::InstallDate(), frame::TimeUtils::NowTime());
    EXPECT_EQ(VeskUserData::InstallVersion(), "");

    const auto installed = frame::TimeUtils::NowTime();
    VeskUserData::RememberInstall();
    engine::Time::Advance(2 * Day);
    // A second call two days later must leave the first date alone.
    VeskUserData::RememberInstall();
    EXPECT_EQ(VeskUserData::InstallDate(), installed);
    EXPECT_EQ(VeskUserData::InstallVersion(), config::ApplicationVersion);

    engine::Preferences::SetString("vesk_install_date", "long ago");
    // An unreadable date counts as none, so the answer is the present, two days after the
    // installation.
    EXPECT_EQ(VeskUserData::InstallDate(), frame::TimeUtils::NowTime());
}

TEST(VeskUserData, RevenueIsThatOfAdsAndPurchases) {
    test::World world;
    // Sources outlives the World, so the old function is put back at the end.
    auto before = std::exchange(Sources.Spent, [](int days) { return days < 30 ? 1.0 : 10.0; });
    VeskUserData::AdSeen({AdFormat::Rewarded, "old", 0.5});
    engine::Time::Advance(20 * Day);
    VeskUserData::AdSeen({AdFormat::Banner, "strip", 0.25});
    for (int i = 0; i < 12; ++i) VeskUserData::AdSeen({AdFormat::Rewarded, std::to_string(i)});

    // On day 20 the 0.5 from day 0 lies outside seven days: 0.25 + 1. Thirty days take in both
    // ads: 0.75 + 10.
    EXPECT_EQ(VeskUserData::GetFilteredRevenue(7), 1.25);
    EXPECT_EQ(VeskUserData::GetFilteredRevenue(30), 10.75);
    EXPECT_EQ(VeskUserData::TotalAdRevenue(), 0.75);
    EXPECT_EQ(VeskUserData::TotalPurchaseRevenue(), 10);
    EXPECT_THAT(VeskUserData::RecentCreativeIds(AdFormat::Banner), testing::ElementsAre("strip"));
    const auto rewarded = VeskUserData::RecentCreativeIds(AdFormat::Rewarded);
    // Thirteen were seen, but ten are kept, the newest last.
    EXPECT_EQ(rewarded.size(), 10u);
    EXPECT_EQ(rewarded.back(), "11");
    Sources.Spent = before;
}

}  // namespace
