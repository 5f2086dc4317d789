#pragma once

#include "live/battle_pass.h"
#include "live/event_wrapper.h"

namespace live {

/// Whether the event's ticket can be bought: while the event runs, and once.
bool IsTicketOnSale(const UniqueEventWrapper& event);

/// What is left to do for a pass when its event is over. The ticket is only offered when the rewards that it
/// still opens are worth its price.
enum class PassSettlement { Nothing, YourRewards, LastChance };
PassSettlement SettlementOf(const BattlePassModel& pass);

/// Grants all that the player has won in the pass and not taken yet, and returns it to be shown.
Payouts TakeRewards(const UniqueEventWrapper& event);

}  // namespace live
