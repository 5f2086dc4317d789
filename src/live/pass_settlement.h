#pragma once

#include "live/battle_pass.h"
#include "live/event_wrapper.h"

namespace live {

/// Whether the event's ticket can be bought: once, and only while it can bring something. In the event's last
/// hour that is what the player has won already.
bool IsTicketOnSale(const UniqueEventWrapper& event);

/// What is left to do for a pass when its event is over. The ticket is only offered when the rewards that it
/// still opens are worth its price.
enum class PassSettlement { Nothing, YourRewards, LastChance };
PassSettlement SettlementOf(const BattlePassModel& pass);

/// Grants all that the player has won in the pass and not taken yet, and returns it to be shown.
Payouts TakeRewards(const UniqueEventWrapper& event);

}  // namespace live
