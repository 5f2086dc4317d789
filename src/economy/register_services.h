#pragma once

namespace economy {

/// Registers currencies, energies and purchases and tells everyone below where the player's balances are
/// found. After analytics and ads, before anything that grants rewards.
void RegisterServices();
/// At each load, when the configuration has arrived.
void InitializeCurrencies();
void InitializeServices();

}  // namespace economy
