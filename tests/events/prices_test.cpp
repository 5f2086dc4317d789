/*
 * Holds the prices of offers, banks, passes and bubbles in the shipped settings against what their
 * contents cost in the shop. ExpectWorth does the comparing for whatever is sold as a product, and
 * ExpectPassesWorth finds battle passes in raw JSON and passes them on to it. Both raise one
 * counter, which two tests check at the end so that a loop over nothing can't pass unnoticed.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#include "board/deliveries/delivery_config.h"
#include "config/remote_config.h"
#include "config/remote_settings.h"
#include "content/catalogue/levels_configuration.h"
#include "economy/purchases/iap_data.h"
#include "economy/worth.h"
#include "events/endless_offer/endless_offer_event.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "events/shipped.h"
#include "live/battle_pass.h"
#include "support/settings.h"

namespace events {
namespace {

using economy::IAPPayoutType, economy::Payouts;

/// All that is sold with the shipped settings, held against the shop's own prices.
class ShippedPrices : public testing::Test {
  protected:
    /// The discount tells how much the parts would cost.
    void ExpectWorth(const std::string& productId, const Payouts& payouts, float discount = 0) {
        // Half a percent is allowed for rounding. At a price of 6 with a discount of 0.4 the parts
        // have to be worth 6 / 0.605, about 9.92, rather than the full 10.
        const auto* product = config::GetConfig<economy::IAPProductsConfig>()->Find(productId);
        // Leaves this helper but not the test that called it, so the remaining products are still
        // compared.
        ASSERT_TRUE(product) << productId;
        // It is shown in whole percent.
        const double claimed = product->PriceGross / (1 - discount + 0.005);
        EXPECT_GE(economy::PriceInShop(payouts), claimed)
            << productId << " holds " << economy::PriceInGems(payouts) << " gems' worth";
        ++_compared;
    }
    void ExpectPassesWorth(const nlohmann::json& json) {
        // A battle pass is known by its shape, having both a product and levels, so one is found
        // at whatever depth it is nested.
        if (json.is_object() && json.contains("ProductId") && json.contains("Levels")) {
            Payouts paid;
            for (const auto& level : frame::FromJson<live::BattlePassConfig>(json.dump()).Levels)
                paid.push_back(level.Paid.Payout);
            // Names the pass in the failure message, as the product id alone may not tell which
            // event it belongs to.
            SCOPED_TRACE(json.value("Name", ""));
            ExpectWorth(json["ProductId"], paid);
        }
        // Objects and arrays are searched further, also below a pass that was just compared; plain
        // values end the recursion.
        if (json.is_structured())
            for (const auto& part : json) ExpectPassesWorth(part);
    }

    test::Settings settings;
    int _compared = 0;
};

TEST_F(ShippedPrices, AnOfferCostsLessThanItsPartsAsItClaims) {
    const auto shop = config::GetConfig<economy::IAPDataConfig>();
    for (const auto& pack : shop->EnergyPacksWrapper.GetPacks()) ExpectWorth(pack->ProductId, {pack->Payout});
    // Nothing else sells a time without ads, more time for an event, or the double mode.
    auto isPriced = [](auto& payout) {
        return payout.Type != IAPPayoutType::no_ads && payout.Type != IAPPayoutType::no_ads_infinity;
    };
    for (const auto& offer : shop->AllOffers()) {
        if (const auto* choice = dynamic_cast<const economy::IAPMultiOfferData*>(offer.get())) {
            // Each part is a product with its own price, but the discount is the one claimed by
            // the whole offer.
            for (const auto& part : choice->SubOffers)
                ExpectWorth(part.ProductId, part.Payout, offer->Discount);
        } else if (const auto payouts = offer->GetPayouts();
                   !payouts.empty() && std::ranges::all_of(payouts, isPriced)) {
            // Reached only when there are payouts and each of them has a price; otherwise the sum
            // would say too little.
            ExpectWorth(offer->ProductId, payouts, offer->Discount);
        }
    }
    EXPECT_GE(_compared, 15);
    // These are paid for in gems, so the gems' worth is compared with the price directly, without
    // a product.
    for (const auto& offer : shop->MultiEnergyOfferDatas)
        for (const auto& info : offer->Infos)
            EXPECT_GE(economy::PriceInGems({info.IAPPayout}), info.Price) << info.IAPPayout.Amount;
}

TEST_F(ShippedPrices, APieceOfADeliveryCostsWhatMergingForItDoes) {
    // Eight stickers are merged seven times.
    const double energy = MergesForPiece() * EnergyOfSticker / 7;
    // The price of 100 energy is divided by 100 to get that of one, then multiplied by the energy
    // a piece takes.
    const double gems = economy::PriceInGems({{IAPPayoutType::energy, 100}}) / 100 * energy;
    const auto& bubble = config::GetConfig<board::DeliveryConfig>()->_deliveryPresets.at(0).DeliverySettings;
    // The second stage may cost twice as much as the first: 1 << 0 is 1 and 1 << 1 is 2.
    for (int stage : {0, 1})
        EXPECT_LE(bubble.BubbleSettings.GetOpenBubblePrice(stage), gems * (1 << stage)) << stage;
}

TEST_F(ShippedPrices, TheLastBookPaysTheRichestChest) {
    const auto levels = config::GetConfig<content::LevelsConfiguration>();
    const double last = economy::PriceInGems(levels->LevelInfos.back().RewardsForComplete);
    for (const auto& book : levels->LevelInfos)
        EXPECT_LE(economy::PriceInGems(book.RewardsForComplete), last) << book.Id;
}

TEST_F(ShippedPrices, AnEventSellsNothingForMoreThanTheShop) {
    // Judged by the smallest size, so a bank has to be worth its price even at its minimum.
    for (const auto& bank : config::GetConfig<PiggyBankConfig>()->Configurations)
        ExpectWorth(bank.ProductId, {{IAPPayoutType::hard_curr, bank.MinSize}}, bank.Discount);
    for (const auto& offer : config::GetConfig<EndlessOfferEventConfig>()->Configurations)
        for (const auto& pack : offer.Packs)
            if (!pack.ProductId.empty()) ExpectWorth(pack.ProductId, pack.Payouts);
    const auto files = engine::GameLoop::ContentFolder() / "config";
    // Reads the JSON files in all subfolders, so a new event's pass is covered without naming it
    // here. A file that can't be parsed throws and fails the test.
    for (const auto& file : std::filesystem::recursive_directory_iterator(files))
        if (file.path().extension() == ".json")
            ExpectPassesWorth(nlohmann::json::parse(std::ifstream(file.path())));
    // The counter starts at zero for each test, because gtest builds a new fixture each time.
    EXPECT_GE(_compared, 15);
}

}  // namespace
}  // namespace events
