/*
 * Checks configuration records without a network or a game loop. The first test reads the shipped
 * values and asks whether they are usable, the next feeds short JSON texts to the ad records and
 * looks at what their getters choose, and the last runs the segmentation matcher on a table of
 * cases before using it to pick a group. The ad records and groups share one idea: candidates are
 * tried in order and the first that fits wins.
 */
#include <gtest/gtest.h>

#include "config/ads_config.h"
#include "config/back_config.h"
#include "config/condition_presets.h"
#include "config/general_params.h"
#include "config/segmentation.h"
#include "support/settings.h"

using namespace config;

namespace {

TEST(ShippedValuesTest, AreFitForPlay) {
    test::Settings settings;
    auto params = GetConfig<GeneralParams>();
    EXPECT_TRUE(params->IsMusicEnabled);
    EXPECT_EQ(params->MergeFinderMethod, MergeFinderMethod::Upgraded);
    EXPECT_TRUE(params->ResetCooldownConfig.IsOn && params->ResetCooldownConfig.PricePerMinute > 0);
    EXPECT_GT(GetConfig<BackConfig>()->JsonDownloaderConfig.SecondsTimeout, 0);

    auto ads = GetConfig<AdsConfig>();
    EXPECT_FALSE(ads->AdInitialData.BannerKey.empty());
    for (const auto& placement : ads->InterstitialConfiguration._placements)
        EXPECT_FALSE(placement.Placement.empty() || placement.Preset.IsNone()) << placement.Placement;
    for (const auto& placement : ads->BannerConfiguration._placements)
        EXPECT_FALSE(placement.Placement.empty() || placement.Preset.IsNone()) << placement.Placement;
}

TEST(AdsConfigTest, TheFirstPresetThatHoldsCounts) {
    // Gives the gap in seconds that a JSON text leads to; with no presets it is the default of
    // 120.
    auto gap = [](const char* presets) {
        return frame::FromJson<AdsDefaultGapConfiguration>(presets).GetGap();
    };
    EXPECT_EQ(gap("{}"), 120);
    // The preset of 60 is passed over because its condition is false. The one of 90 holds and
    // wins, so the 30 after it is not reached.
    EXPECT_EQ(
        gap(R"({"_presets": [{"Condition": "false", "Seconds": 60}, {"Condition": "true", "Seconds": 90},
                                   {"Seconds": 30}]})"),
        90);
    // A null condition does not hold, so the default comes back instead of 60.
    EXPECT_EQ(gap(R"({"_presets": [{"Condition": null, "Seconds": 60}]})"), 120);

    // Without a condition this preset is skipped, while elsewhere an empty one holds.
    auto adBreak = frame::FromJson<AdBreakConfiguration>(
        R"({"_defaultPayouts": [{"Type": 3, "Amount": 5}], "_presets": [{"AdBreakRewards": []}]})");
    // The single default payout is returned; had the preset been chosen, its empty reward list
    // would have given none.
    EXPECT_EQ(adBreak.GetPayouts().size(), 1u);

    auto banner = frame::FromJson<BannerConfiguration>(
        R"({"_placements": [{"Placement": "a"}], "_presets": [{"RealPreset": {"GlobalIsBannerAvailable": "false"}}]})");
    // This preset has no condition either, yet it holds and switches banners off. The default
    // record in the next check leaves them on.
    EXPECT_FALSE(banner.GetSettings().Preset.GlobalIsBannerAvailable);
    EXPECT_TRUE(BannerConfiguration().GetSettings().Preset.GlobalIsBannerAvailable);
    // Placement "a" names no preset, so its pointer stays null and a caller has to test it.
    EXPECT_FALSE(banner.GetSettings().Placements[0].Preset);
}

TEST(SegmentationTest, Matching) {
    using enum AttributionMatchMode;
    struct Case {
        AttributionMatchMode mode;
        std::string value;
        std::vector<std::string> configured;
        bool matches;
    };
    // Exact respects case and lets an empty value match an empty entry. The trimmed modes drop
    // entries that are blank after trimming, so "  " matches nothing. For Contains the value must
    // hold the entry: "X-ads" becomes "x-ads", which contains "x". The unknown mode 7 still
    // matches equal strings.
    for (const auto& [mode, value, configured, matches] :
         std::initializer_list<Case>{{Exact, "x", {"a", "x"}, true},
                                     {Exact, "x", {"X"}, false},
                                     {Exact, "", {""}, true},
                                     {ExactIgnoreCaseTrimmed, " X ", {"x"}, true},
                                     {ExactIgnoreCaseTrimmed, "  ", {"", " "}, false},
                                     {ExactIgnoreCaseTrimmed, "x-ads", {"x"}, false},
                                     {ContainsIgnoreCaseTrimmed, "X-ads", {" x "}, true},
                                     {ContainsIgnoreCaseTrimmed, "X-ads", {"", "y"}, false},
                                     {AttributionMatchMode(7), "x", {"x"}, true}})
        EXPECT_EQ(SegmentationSubGroupFilter::Matches(value, configured, mode), matches)
            << value << int(mode);

    // A lists only networks and B only campaigns; a list left empty sets no limit. "X-ads" with
    // "Summer_2" fits both, and A wins by coming first. "z" fails A, but "summer_2" contains
    // "summer", so B is chosen. When neither fits the result is null.
    SegmentationSubGroupConfig config{
        ContainsIgnoreCaseTrimmed,
        {{.Name = "A", .Networks = {"x"}}, {.Name = "B", .Campaigns = {"summer"}}}};
    EXPECT_EQ(SegmentationSubGroupFilter::GetGroup("X-ads", "Summer_2", config)->Name, "A");
    EXPECT_EQ(SegmentationSubGroupFilter::GetGroup("z", "Summer_2", config)->Name, "B");
    EXPECT_EQ(SegmentationSubGroupFilter::GetGroup("z", "", config), nullptr);
}

}  // namespace
