#include "economy/paying.h"

#include "config/gameplay_access.h"
#include "config/player_attributes.h"
#include "economy/currency/currency_storage.h"
#include "economy/purchases/iap_service.h"
#include "economy/shop/shop_view.h"
#include "frame/popups/pop_up_service.h"
#include "platform/analytics.h"
#include "services/ads/ad_service.h"

namespace economy {

using frame::Service;

bool PayGems(int price, const std::string& placement, const Payouts& product, TooFewGems ifNotEnough) {
    if (TakeGems(price, placement, Service<IIAPService>().GetProductForAnalytic(product))) return true;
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

bool WatchAd(config::AdRewardPlacement placement, const Payouts& product, std::function<void()> watched) {
    return WatchAd(services::Name(placement), Service<IIAPService>().GetProductForAnalytic(product),
                   std::move(watched));
}

bool WatchAd(const std::string& placement, const platform::Product& product, std::function<void()> watched) {
    return Service<config::IGameplayAccessController>().TryShowRewarded(
        placement,
        [watched = std::move(watched)](bool isRewarded) {
            if (isRewarded) watched();
        },
        std::make_shared<platform::Reward>(placement, product));
}

void OpenShop() {
    Service<frame::IPopUpService>().ShowPopUp<ShopView>();
}

}  // namespace economy
