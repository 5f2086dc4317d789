#pragma once

#include "economy/iap_payout.h"

namespace economy {

/// What these rewards cost when the player buys them one by one, in gems: boosters and energy at their own
/// prices, chests by what they hold. Rewards that nobody sells for gems count nothing.
double PriceInGems(const Payouts& payouts);
/// The same in US dollars, for a player who buys all those gems in the shop and takes the packs that suit
/// best.
double PriceInShop(const Payouts& payouts);

}  // namespace economy
