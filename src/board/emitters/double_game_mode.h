#pragma once

#include "engine/signal.h"
#include "frame/saved.h"

/// Emitters hand out stickers one stage higher: while the player has it switched on, where the game offers
/// that, or for ever once it was bought.
namespace board::DoubleGameModeConstants {

inline const frame::SavedBoolWrapper IsDoubleGameModeSelected("isDoubleGameModeActive");
inline const frame::SavedBoolWrapper IsDoubleGameModePurchased("isDoubleGameModePurchased");

bool IsAvailable();
/// For testers, who belong to no group of players that it is offered to.
inline bool IsOfferedToAll = false;
inline bool IsDoubleGameModeActive() {
    return IsDoubleGameModeSelected && IsAvailable();
}
/// The switch was used.
engine::Signal<>& OnGameModeChange();
void SwitchGameModeState();

/// Takes over what the account knows of the purchase; nothing ever takes it back.
void Initialize();
/// Kept here and with the account. A player who is on the main board finds it built anew.
void SetDoubleGameModePurchased(bool isPurchased);
/// Lets the shop sell it.
void ConnectPurchase();

}  // namespace board::DoubleGameModeConstants
