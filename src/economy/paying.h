#pragma once

#include <functional>
#include <string>

#include "config/ads_config.h"
#include "economy/iap_payout.h"
#include "platform/analytics.h"

/// Payment with gems or an ad, the same everywhere. A player with too few gems is offered some.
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

/// What a player with too few gems gets to see. Offers: the offers for this moment, or the shop when none
/// opens. Shop: the shop at once.
enum class TooFewGems { Offers, Shop };

/// Takes the gems and grants the payouts. With too few gems nothing happens and it returns false. The
/// placement, one of CurrencyPlacements, is the sink in analytics.
bool BuyForGems(int price, const std::string& placement, const Payouts& bought,
                TooFewGems ifNotEnough = TooFewGems::Offers);
/// For a purchase that is more than payouts, such as the end of a wait. The caller then grants everything at
/// once. `product` names its payouts for analytics.
bool PayGems(int price, const std::string& placement, const Payouts& product = {},
             TooFewGems ifNotEnough = TooFewGems::Offers);
/// The same, but shows nothing to a player who has too few gems: the caller does that. `product` is the
/// purchase for analytics.
bool TakeGems(int price, const std::string& placement, const platform::Product& product = {});
/// Offers gems, for callers that check by themselves whether the player has enough. True when an offer has
/// opened.
bool OfferGems();
/// "Not enough gems...", for windows that say so before they offer some.
void TellTooFewGems();
/// Shows the offers for this moment of play, which nobody has asked for, once nothing covers the scene.
void OfferInBreak(const std::string& placement);

/// Called when the ad has ended. The view that asked for the ad may be long gone by then.
using AdCallback = std::function<void()>;

/// Shows a rewarded ad. A player who watches it to the end gets the payouts, and then `show` is called. In
/// all other cases, also when there is no ad, `notWatched` is called.
void WatchAdFor(config::AdRewardPlacement placement, const Payouts& won, AdCallback show,
                AdCallback notWatched = {});
/// The same for a placement that has another name in analytics.
void WatchAdFor(const std::string& placement, const Payouts& won, AdCallback show,
                AdCallback notWatched = {});
/// For rewards that are more than payouts: `watched` grants all of them, and must not need a view for that.
/// `product` names them for analytics.
void WatchAd(config::AdRewardPlacement placement, const Payouts& product, AdCallback watched,
             AdCallback notWatched = {});
void WatchAd(const std::string& placement, const platform::Product& product, AdCallback watched,
             AdCallback notWatched = {});

/// Opens the shop in any scene.
void OpenShop();

}  // namespace economy
