/*
 * Prices a list of rewards in gems, and that gem total in dollars. The rewards are merged, priced
 * one by one by their type and added up; a chest runs its average contents through the same sum.
 * The dollar price then compares the shop's gem packs, each taken alone, and keeps the cheapest
 * way to cover the total.
 */
#include "economy/worth.h"

#include <algorithm>

#include "config/remote_config.h"
#include "config/remote_settings.h"
#include "economy/boosters_config.h"
#include "economy/chests_config.h"
#include "economy/currency/payout_handler.h"
#include "economy/purchases/iap_data.h"
#include "economy/shop/not_enough_energy_config.h"

namespace economy {

namespace {

/// Endless energy saves one who plays without haste so much.
constexpr double SecondsPerEnergy = 10;

/// Each refill of a day has its own price, and the last one stays.
double PriceOfEnergy(EnergyType type, double amount) {
    const auto terms = config::GetConfig<NotEnoughEnergyConfig>()->GetData(type);
    const auto& prices = terms.EnergyPriceForSoftList;
    if (prices.empty() || terms.EnergyCountForSoft <= 0) return 0;
    const double refills = amount / terms.EnergyCountForSoft;
    // Each price but the last covers at most one refill; the last covers all that remain, and
    // parts of a refill count. With prices 10 and 20 for 5 units each, 15 units make 3 refills: 10
    // + 2 * 20 = 50.
    double price = 0;
    for (size_t i = 0; i < prices.size(); ++i)
        price += prices[i] * std::clamp(refills - double(i), 0.0, i + 1 < prices.size() ? 1.0 : refills);
    return price;
}

double PriceOfChest(const std::string& id) {
    const auto config = config::GetConfig<ChestsConfig>();
    const auto chest = std::ranges::find(config->_chestConfigs, id, &ChestConfig::Id);
    if (chest == config->_chestConfigs.end()) return 0;
    Payouts inside;
    // Each entry counts with the middle of its range: a drop of 10 to 30 is priced as 20.
    for (const auto& range : chest->IAPPayouts) {
        inside.push_back(range);
        inside.back().Amount = SafeSum(range.MinDrop, range.MaxDrop) / 2;
    }
    // A chest that holds itself has no end.
    std::erase_if(inside, [](auto& payout) { return payout.Type == IAPPayoutType::chest; });
    // This calls back into PriceOf, but only one level deep, since nested chests are gone by now
    // and add nothing to the price.
    return PriceInGems(inside);
}

double PriceOf(const IAPPayout& payout) {
    const auto boosters = config::GetConfig<BoostersConfig>();
    // At 100 gems for 3 pieces, 6 pieces are worth 200. A count of 0 is taken as 1, which avoids
    // dividing by zero.
    auto bundles = [&](int price, int count) { return double(price) * payout.Amount / std::max(count, 1); };
    switch (payout.Type) {
        using enum IAPPayoutType;
        case hard_curr:
            return payout.Amount;
        case energy:
            return PriceOfEnergy(EnergyType::Base, payout.Amount);
        case energy_blue:
            return PriceOfEnergy(EnergyType::Blue, payout.Amount);
        case energy_special:
            return PriceOfEnergy(EnergyType::Special, payout.Amount);
        case energy_infinity:
            return PriceOfEnergy(EnergyType::Base, payout.Amount / SecondsPerEnergy);
        case energy_blue_infinity:
            return PriceOfEnergy(EnergyType::Blue, payout.Amount / SecondsPerEnergy);
        case sticker_book_hint:
            return bundles(boosters->HintBuyPrice, boosters->HintBuyCount);
        case auto_paste_booster:
            return bundles(boosters->AutoPastePrice, boosters->AutoPasteCount);
        case fruit_drop_destroy:
            return bundles(boosters->DestroyBuyPrice, boosters->DestroyBuyCount);
        case fruit_drop_shuffle:
            return bundles(boosters->ShuffleBuyPrice, boosters->ShuffleBuyCount);
        case chest:
            return PriceOfChest(payout.Id) * payout.Amount;
        default:
            return 0;
    }
}

}  // namespace

double PriceInGems(const Payouts& payouts) {
    double gems = 0;
    // Refill prices depend on the whole amount, so energy split over two entries would start at
    // the first price twice.
    for (const auto& payout : PayoutHandler::MergePayouts(payouts)) gems += PriceOf(payout);
    return gems;
}

double PriceInShop(const Payouts& payouts) {
    const double gems = PriceInGems(payouts);
    const auto packs = config::GetConfig<IAPDataConfig>();
    const auto products = config::GetConfig<IAPProductsConfig>();
    // Zero means that no pack has set a price yet, so the first usable pack in the list is the one
    // that may be bought in part. With packs of 100 gems for $1 and 500 for $4, 50 gems cost
    // $0.50, while 1000 gems cost $8 through the second pack.
    double least = 0;
    for (const auto& pack : packs->ShopProducts) {
        const auto* product = products->Find(pack->ProductId);
        if (!product || pack->Payout.Type != IAPPayoutType::hard_curr || pack->Payout.Amount <= 0) continue;
        // A large pack is bought whole; of the first, the smallest one, a part may do.
        const double share = gems / pack->Payout.Amount;
        const double price = product->PriceGross * (least == 0 ? share : std::max(share, 1.0));
        least = least == 0 ? price : std::min(least, price);
    }
    return least;
}

}  // namespace economy
