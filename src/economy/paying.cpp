#include "economy/paying.h"

#include "config/gameplay_access.h"
#include "config/player_attributes.h"
#include "economy/currency/currency_storage.h"
#include "economy/purchases/iap_service.h"
#include "economy/shop/shop_view.h"
#include "frame/popups/pop_up_service.h"
#include "platform/analytics.h"
#include "services/ads/ad_service.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/turns.h"

namespace economy {

using frame::Service;

bool BuyForGems(int price, const std::string& placement, const Payouts& bought, TooFewGems ifNotEnough) {
    if (!PayGems(price, placement, bought, ifNotEnough)) return false;
    Rewards().HandlePayouts(bought);
    return true;
}

bool PayGems(int price, const std::string& placement, const Payouts& product, TooFewGems ifNotEnough) {
    if (TakeGems(price, placement, Rewards().GetProductForAnalytic(product))) return true;
    if (ifNotEnough == TooFewGems::Shop)
        OpenShop();
    else
        OfferGems();
    return false;
}

bool TakeGems(int price, const std::string& placement, const platform::Product& product) {
    return Service<IMultiCurrencyStorage>()
        .Get(CurrencyType::Hard)
        .TryTakeCurrency(price, placement, product);
}

bool OfferGems() {
    if (Service<IIAPService>().TriggerOffers(config::AttributePlacementNames::NotEnoughHard)) return true;
    OpenShop();
    return false;
}

void TellTooFewGems() {
    if (auto* hints = ui::UniversalHints()) hints->ShowBigHint("Not enough gems...", {0, 0}, {0, 450});
}

void OfferInBreak(const std::string& placement) {
    Service<IIAPService>().ActivateOffersByPlacement(placement);
    ui::OfferInBreak(placement, [placement] { return Service<IIAPService>().CheckPopUpTrigger(placement); });
}

void WatchAdFor(config::AdRewardPlacement placement, const Payouts& won, AdCallback show,
                AdCallback notWatched) {
    WatchAdFor(services::Name(placement), won, std::move(show), std::move(notWatched));
}

void WatchAdFor(const std::string& placement, const Payouts& won, AdCallback show, AdCallback notWatched) {
    auto& iap = Service<IIAPService>();
    auto grant = [&iap, won, show = std::move(show)] {
        iap.HandlePayouts(won);
        show();
    };
    WatchAd(placement, iap.GetProductForAnalytic(won), grant, std::move(notWatched));
}

void WatchAd(config::AdRewardPlacement placement, const Payouts& product, AdCallback watched,
             AdCallback notWatched) {
    WatchAd(services::Name(placement), Rewards().GetProductForAnalytic(product), std::move(watched),
            std::move(notWatched));
}

void WatchAd(const std::string& placement, const platform::Product& product, AdCallback watched,
             AdCallback notWatched) {
    auto end = [watched = std::move(watched), notWatched](bool isRewarded) {
        if (const auto& callback = isRewarded ? watched : notWatched) callback();
    };
    // An ad that pays nothing by itself has no reward to tell of.
    config::AdReward reward;
    if (!product.items.empty() || !product.virtualCurrencies.empty())
        reward = std::make_shared<platform::Reward>(placement, product);
    const bool isAsked =
        Service<config::IGameplayAccessController>().TryShowRewarded(placement, end, std::move(reward));
    if (!isAsked && notWatched) notWatched();
}

void OpenShop() {
    Service<frame::IPopUpService>().ShowPopUp<ShopView>();
}

}  // namespace economy
