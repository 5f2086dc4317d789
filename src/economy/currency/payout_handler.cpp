#include "economy/currency/payout_handler.h"

#include <fmt/core.h>

#include <algorithm>
#include <stdexcept>

#include "config/remote_settings.h"
#include "economy/chests_config.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "engine/enum_values.h"
#include "engine/log.h"
#include "engine/time.h"
#include "frame/audio_service.h"
#include "services/ads/ad_service.h"
#include "services/ads/ads_constants.h"

namespace economy {

using frame::KindOfSound;
using enum IAPPayoutType;

namespace {

constexpr int SecondsInHour = 3600, SecondsInMinute = 60;

}  // namespace

PayoutHandler::PayoutHandler(MultiCurrencyStorage& currencies, EnergyService& energy) {
    for (auto type : engine::EnumValues<IAPPayoutType>) _kinds[type];
    AddCurrencies(currencies);
    AddEnergies(energy);
    AddFreedomFromAds();
    AddChests();
    for (auto type : {droppable_item, delivery, player_profile_star})
        (*this)[type].Grant = [](const IAPPayout& payout, const std::string&) {
            engine::log::Error("Nobody gives rewards of type {} yet: {} lost", int(payout.Type),
                               payout.Amount);
        };
    (*this)[droppable_item].GetSpriteName = [](const IAPPayout& payout) { return payout.Id; };
}

void PayoutHandler::AddCurrencies(MultiCurrencyStorage& currencies) {
    struct Row {
        IAPPayoutType type;
        CurrencyType currency;
        bool isHeard;
    };
    constexpr Row rows[] = {{hard_curr, CurrencyType::Hard, true},
                            {sticker_book_hint, CurrencyType::StickerBookHint, false},
                            {fruit_drop_destroy, CurrencyType::Destroy, true},
                            {fruit_drop_shuffle, CurrencyType::Shuffle, true},
                            {auto_paste_booster, CurrencyType::AutoPaste, false}};
    for (const Row& row : rows) {
        auto& kind = (*this)[row.type];
        auto& currency = currencies.Get(row.currency);
        kind.Grant = [&currency, isHeard = row.isHeard](const IAPPayout& payout,
                                                        const std::string& placement) {
            currency.AddCurrency(payout.Amount, placement);
            if (isHeard) PlaySound(KindOfSound::HardChange);
        };
        kind.GetAmount = [&currency] { return currency.CurrencyCount(); };
        kind.AddItemToProduct = [&currency](const IAPPayout& payout, Product& product) {
            auto added = currency.ToProduct(payout.Amount);
            std::ranges::move(added.items, std::back_inserter(product.items));
            std::ranges::move(added.virtualCurrencies, std::back_inserter(product.virtualCurrencies));
        };
    }
}

void PayoutHandler::AddEnergies(EnergyService& energy) {
    constexpr std::pair<IAPPayoutType, EnergyType> counts[] = {{IAPPayoutType::energy, EnergyType::Base},
                                                               {energy_blue, EnergyType::Blue},
                                                               {energy_special, EnergyType::Special}};
    for (auto [payoutType, type] : counts) {
        auto& kind = (*this)[payoutType];
        kind.Grant = [&energy, type = type](const IAPPayout& payout, const std::string&) {
            energy.Add(type, payout.Amount);
            PlaySound(KindOfSound::EnergyChange);
        };
        kind.GetAmount = [&energy, type = type] { return energy.GetEnergy(type); };
        kind.AddItemToProduct = [&energy, type = type](const IAPPayout& payout, Product& product) {
            product.virtualCurrencies.push_back(
                {energy.GetName(type), energy.GetType(type), double(payout.Amount)});
        };
    }
    constexpr std::pair<IAPPayoutType, EnergyType> windows[] = {{energy_infinity, EnergyType::Base},
                                                                {energy_blue_infinity, EnergyType::Blue}};
    for (auto [payoutType, type] : windows) {
        auto& kind = (*this)[payoutType];
        kind.IsDuration = true;
        kind.Grant = [&energy, type = type](const IAPPayout& payout, const std::string&) {
            energy.IncreaseInfinityDuration(type, float(payout.Amount));
            PlaySound(KindOfSound::EnergyChange);
        };
        kind.GetAmount = [&energy, type = type] {
            return SafeSum(int64_t(energy.GetInfinityDuration(type)), 0);
        };
    }
}

void PayoutHandler::AddFreedomFromAds() {
    namespace Ads = services::AdsConstants;
    auto tell = [] { frame::Service<services::IAdService>().NoAdsPurchased(); };
    auto& timed = (*this)[no_ads];
    timed.IsDuration = true;
    timed.Grant = [tell](const IAPPayout& payout, const std::string&) {
        Ads::AddAdsDuration(payout.Amount);
        tell();
    };
    timed.GetAmount = [] { return SafeSum(int64_t(Ads::NoAdsRemainingTime()), 0); };
    auto& permanent = (*this)[no_ads_infinity];
    permanent.TypeSpriteName = "no_ads";
    permanent.Grant = [tell](const IAPPayout&, const std::string&) {
        Ads::ActivateInfinityNoAds();
        tell();
    };
    permanent.GetAmount = [] { return Ads::IsNoAdsInfinity ? 1 : 0; };
}

void PayoutHandler::AddChests() {
    auto& kind = (*this)[chest];
    kind.Grant = [this](const IAPPayout& payout, const std::string& placement) {
        GrantChest(payout, placement);
    };
    kind.AddItemToProduct = [this](const IAPPayout& payout, Product& product) {
        auto chests = config::GetConfig<ChestsConfig>();
        const auto* found = chests->TryGetChestConfig(payout.Id);
        for (int i = 0; found && i < std::min(payout.Amount, MostChests); ++i)
            for (const auto& inside : found->IAPPayouts)
                product.items.push_back({inside.Id, engine::ToText(inside.Type), double(inside.Amount)});
    };
    kind.GetSpriteName = [](const IAPPayout& payout) {
        auto chests = config::GetConfig<ChestsConfig>();
        const auto* found = chests->TryGetChestConfig(payout.Id);
        return found ? found->SkinName() : "";
    };
    kind.GetIds = [] { return config::GetConfig<ChestsConfig>()->AllChests(); };
}

void PayoutHandler::GrantChest(const IAPPayout& payout, const std::string& incomePlacement) {
    if (std::ranges::count(_openChests, payout.Id))
        return engine::log::Error("The chest {} is inside itself", payout.Id);
    auto chests = config::GetConfig<ChestsConfig>();
    const auto* found = chests->TryGetChestConfig(payout.Id);
    if (!found) return engine::log::Warning("No chest {} to grant", payout.Id);
    _openChests.push_back(payout.Id);
    for (int i = 0; i < std::min(payout.Amount, MostChests); ++i)
        for (const auto& inside : found->IAPPayouts)
            engine::log::Guard("Reward in a chest", [&] { HandlePayout(inside, incomePlacement); });
    _openChests.pop_back();
}

const PayoutKind& PayoutHandler::operator[](IAPPayoutType type) const {
    static const PayoutKind unknown;
    const auto found = _kinds.find(type);
    return found == _kinds.end() ? unknown : found->second;
}

PayoutKind& PayoutHandler::operator[](IAPPayoutType type) {
    const auto found = _kinds.find(type);
    if (found == _kinds.end()) throw std::out_of_range("no reward of type " + engine::ToText(type));
    return found->second;
}

void PayoutHandler::HandlePayout(const IAPPayout& payout, const std::string& incomePlacement) {
    if (const auto& kind = (*this)[payout.Type]; kind.Grant) kind.Grant(payout, incomePlacement);
}

std::string PayoutHandler::GetSpriteName(const IAPPayout& payout) const {
    const auto& kind = (*this)[payout.Type];
    return kind.GetSpriteName ? kind.GetSpriteName(payout) : GetSpriteName(payout.Type);
}

std::string PayoutHandler::GetSpriteName(IAPPayoutType type) const {
    const auto& kind = (*this)[type];
    return kind.TypeSpriteName ? kind.TypeSpriteName : engine::ToText(type);
}

AmountStringType PayoutHandler::GetAmountStringType(const IAPPayout& payout) const {
    if (!(*this)[payout.Type].IsDuration) return AmountStringType::IntValue;
    if (payout.Amount >= engine::Time::SecondsInDay) return AmountStringType::Days;
    if (payout.Amount >= SecondsInHour) return AmountStringType::Hours;
    return payout.Amount >= SecondsInMinute ? AmountStringType::Minutes : AmountStringType::Seconds;
}

std::string PayoutHandler::GetAmountString(const IAPPayout& payout) const {
    if (payout.Type == no_ads_infinity) return "";
    int amount = payout.Amount;
    switch (GetAmountStringType(payout)) {
        case AmountStringType::Days:
            return std::to_string(amount / engine::Time::SecondsInDay) + "d";
        case AmountStringType::Hours:
            return std::to_string(amount / SecondsInHour) + "h";
        case AmountStringType::Minutes:
            return std::to_string(amount / SecondsInMinute) + "m";
        case AmountStringType::Seconds:
            return std::to_string(amount) + "s";
        case AmountStringType::IntValue:
            break;
    }
    return fmt::format("x{}", amount);
}

int PayoutHandler::GetAmount(IAPPayoutType type) const {
    const auto& kind = (*this)[type];
    return kind.GetAmount ? kind.GetAmount() : 0;
}

std::vector<std::string> PayoutHandler::GetIds(IAPPayoutType type) const {
    const auto& kind = (*this)[type];
    return kind.GetIds ? kind.GetIds() : std::vector<std::string>{};
}

Product PayoutHandler::GetProductForAnalytic(const Payouts& payouts) const {
    Product product;
    for (const auto& payout : payouts)
        if (const auto& kind = (*this)[payout.Type]; kind.AddItemToProduct)
            kind.AddItemToProduct(payout, product);
    return product;
}

Payouts PayoutHandler::MergePayouts(const Payouts& payouts) {
    Payouts merged;
    for (const auto& payout : payouts) {
        auto same = std::ranges::find_if(
            merged, [&](const auto& one) { return one.Type == payout.Type && one.Id == payout.Id; });
        if (same == merged.end())
            merged.push_back(payout);
        else
            same->Amount = SafeSum(same->Amount, payout.Amount);
    }
    return merged;
}

Payouts PayoutHandler::DoublePayouts(const Payouts& payouts) {
    Payouts doubled = payouts;
    for (auto& payout : doubled) payout.Amount = SafeSum(payout.Amount, payout.Amount);
    return doubled;
}

}  // namespace economy
