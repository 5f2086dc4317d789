/*
 * Prices lists of payouts in gems and in dollars against a small hand-made shop, energy and chest
 * config. Each row of the table holds one list and both prices expected of it, and the loop at the
 * end runs them all while the settings are in force.
 */
#include "economy/worth.h"

#include <gtest/gtest.h>

#include "support/settings.h"

namespace economy {
namespace {

using enum IAPPayoutType;

TEST(Worth, EverythingCostsWhatTheGemsForItCost) {
    const test::Settings settings{
        {"IAPDataConfig", R"({"ShopProducts": [
            {"ProductId": "gems_1", "Payout": {"Type": "hard_curr", "Amount": 100}},
            {"ProductId": "gems_4", "Payout": {"Type": "hard_curr", "Amount": 2000}}]})"},
        {"NotEnoughEnergyConfig", R"({"_configs": [{"EnergyType": "Base", "Presets": [{"Condition": "true",
            "Preset": {"EnergyCountForSoft": 100, "EnergyPriceForSoftList": [20, 50]}}]}]})"},
        {"ChestsConfig", R"({"_chestConfigs": [{"Id": "box", "IAPPayouts": [
            {"Type": "hard_curr", "MinDrop": 10, "MaxDrop": 30}, {"Type": "chest", "Id": "box", "MinDrop": 1},
            {"Type": "sticker_book_hint", "MinDrop": 3, "MaxDrop": 3}]}]})"}};
    // Energy is added up before it is priced: 100 and 200 make three hundreds at 20, 50 and again
    // 50 gems, so 120. Two boxes make 80, 40 each: 20 is the middle of 10 and 30 gems, the rest
    // comes from the hints. The box inside itself must not recurse for ever, and an unknown chest
    // adds nothing.
    const struct {
        Payouts payouts;
        double gems, dollars;
    } rows[] = {
        {{}, 0, 0},
        {{{hard_curr, 50}}, 50, 0.5},
        {{{hard_curr, 900}}, 900, 8.91},
        // The large pack costs less than eleven small ones.
        {{{hard_curr, 1100}}, 1100, 9.99},
        {{{hard_curr, 4000}}, 4000, 19.98},
        {{{energy, 50}}, 10, 0.1},
        {{{energy, 100}, {energy, 200}}, 120, 1.19},
        {{{energy_infinity, 1000}}, 20, 0.2},
        {{{sticker_book_hint, 6}, {auto_paste_booster, 1}, {fruit_drop_shuffle, 1}}, 110, 1.09},
        {{{chest, 2, "box"}, {chest, 1, "unknown"}}, 80, 0.79},
        {{{no_ads, 86400}, {player_profile_star, 5}}, 0, 0},
    };
    for (const auto& row : rows) {
        EXPECT_NEAR(PriceInGems(row.payouts), row.gems, 0.01);
        EXPECT_NEAR(PriceInShop(row.payouts), row.dollars, 0.01) << row.gems;
    }
}

}  // namespace
}  // namespace economy
