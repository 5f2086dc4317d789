#pragma once

#include "engine/signal.h"
#include "frame/saved.h"

/// In the double game mode emitters hand out stickers one stage higher. Players to whom the game offers the
/// mode switch it on and off. For others it is always on once they have bought it.
namespace board::DoubleGameModeConstants {

inline const frame::SavedBoolWrapper IsDoubleGameModeSelected("isDoubleGameModeActive");
inline const frame::SavedBoolWrapper IsDoubleGameModePurchased("isDoubleGameModePurchased");

bool IsAvailable();
/// Testers belong to no group of players that is offered the mode, so they need this.
inline bool IsOfferedToAll = false;
inline bool IsDoubleGameModeActive() {
    return IsDoubleGameModeSelected && IsAvailable();
}
/// Raised when the player has used the switch.
engine::Signal<>& OnGameModeChange();
void SwitchGameModeState();

/// Takes over what the account knows of the purchase; nothing ever takes it back.
void Initialize();
/// Kept here and with the account. A player who is on the main board finds it built anew.
void SetDoubleGameModePurchased(bool isPurchased);
/// Lets the shop sell it.
void ConnectPurchase();

}  // namespace board::DoubleGameModeConstants
