#pragma once

#include <functional>
#include <string>

#include "config/ads_config.h"
#include "economy/iap_payout.h"
#include "platform/analytics.h"

/// How the game asks for something in return, the same everywhere: gems, or an ad. Whoever has too few gems
/// is offered some.
///
///     void RevivePopUp::ReviveForGems() {
///         if (economy::PayGems(price, economy::CurrencyPlacements::Revive)) Revive();
///     }
///     void RevivePopUp::ReviveForAd() {
///         economy::WatchAd(AdRewardPlacement::fruit_event_revive, {}, [this] { Revive(); });
///     }
namespace economy {

/// What a player sees who can't pay: the offers for this moment and, when none shows itself, the shop; or the
/// shop at once.
enum class TooFewGems { Offers, Shop };

/// Takes the gems; false, and nothing is taken, when there are too few. The placement names the sink for
/// analytics, one of CurrencyPlacements; the product is what the gems buy.
bool PayGems(int price, const std::string& placement, const Payouts& product = {},
             TooFewGems ifNotEnough = TooFewGems::Offers);
/// The same without a word to whoever has too few: the caller tells them.
bool TakeGems(int price, const std::string& placement, const platform::Product& product = {});
/// For those who find out by themselves that the gems won't do. True when an offer showed itself.
bool OfferGems();

/// Shows a rewarded ad and calls back when it was watched to its end, and only then. False when none can be
/// shown now because another is running. The product is what the ad buys, for analytics.
bool WatchAd(config::AdRewardPlacement placement, const Payouts& product, std::function<void()> watched);
/// For what analytics know under another name, or what is no payout.
bool WatchAd(const std::string& placement, const platform::Product& product, std::function<void()> watched);

/// From anywhere.
void OpenShop();

}  // namespace economy
