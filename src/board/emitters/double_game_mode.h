#pragma once

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "engine/signal.h"
#include "frame/saved.h"

namespace board::DoubleGameModeConstants {

/// Emitters hand out stickers one stage higher: while the player has it switched on, where the game offers
/// that, or for ever once it was bought.
inline const frame::SavedBoolWrapper IsDoubleGameModeSelected("isDoubleGameModeActive");
inline const frame::SavedBoolWrapper IsDoubleGameModePurchased("isDoubleGameModePurchased");

inline bool IsAvailable() {
    return bool(config::GetConfig<config::GeneralParams>()->IsDoubleEnergyModeEnabled);
}
inline bool IsDoubleGameModeActive() {
    return IsDoubleGameModeSelected && IsAvailable();
}
/// The switch was used.
inline engine::Signal<>& OnGameModeChange() {
    static engine::Signal<> signal;
    return signal;
}

}  // namespace board::DoubleGameModeConstants
