#pragma once

#include <functional>
#include <string>

#include "config/ads_config.h"
#include "economy/iap_payout.h"
#include "platform/analytics.h"

/// How the game asks for something in return, the same everywhere: gems, or an ad. A player with too few gems
/// is offered some.
///
/// The player has the reward when these functions return or call back. Payment and reward are stored
/// together, so a game that is killed finds both or neither. Callers only show the reward:
///
///     void HintOfferPopUp::Buy() {
///         if (economy::BuyForGems(_price, economy::CurrencyPlacements::HintsOffer, {_pack})) ShowBought();
///     }
///     void HintOfferPopUp::Watch() {
///         economy::WatchAdFor(AdRewardPlacement::hints_offer, {_pack}, [this] { ShowBought(); });
///     }
namespace economy {

/// What a player with too few gems sees. Offers: the offers for this moment, or the shop when none opens.
/// Shop: the shop at once.
enum class TooFewGems { Offers, Shop };

/// Takes the gems and grants what they buy; false, and nothing happens, when there are too few. The placement
/// names the sink for analytics, one of CurrencyPlacements.
bool BuyForGems(int price, const std::string& placement, const Payouts& bought,
                TooFewGems ifNotEnough = TooFewGems::Offers);
/// For a purchase that is more than payouts, such as the end of a wait: the caller grants everything at once.
/// The product tells analytics which payouts are in it.
bool PayGems(int price, const std::string& placement, const Payouts& product = {},
             TooFewGems ifNotEnough = TooFewGems::Offers);
/// The same, but shows nothing to a player who has too few gems: the caller does that. The product is what is
/// bought, for analytics.
bool TakeGems(int price, const std::string& placement, const platform::Product& product = {});
/// For callers that check by themselves whether the gems suffice: offers gems. True when an offer opened.
bool OfferGems();
/// What this moment of play offers, when nobody has asked for it: it waits until nothing lies over the scene.
void OfferInBreak(const std::string& placement);

/// Called when the ad has ended, maybe long after the view that asked for it has gone.
using AdCallback = std::function<void()>;

/// Shows a rewarded ad. When it was watched to its end the player gets what it pays for, then `show` is
/// called. In all other cases, also when no ad can be shown now, `notWatched` is called.
void WatchAdFor(config::AdRewardPlacement placement, const Payouts& won, AdCallback show,
                AdCallback notWatched = {});
/// For what analytics know under another name.
void WatchAdFor(const std::string& placement, const Payouts& won, AdCallback show,
                AdCallback notWatched = {});
/// For what is more than payouts: `watched` gives all of it, and must not need a view for that. The product
/// is what the ad buys, for analytics.
void WatchAd(config::AdRewardPlacement placement, const Payouts& product, AdCallback watched,
             AdCallback notWatched = {});
void WatchAd(const std::string& placement, const platform::Product& product, AdCallback watched,
             AdCallback notWatched = {});

/// From anywhere.
void OpenShop();

}  // namespace economy
