#pragma once

namespace economy {

/// Tells everyone below where the player's balances and purchases are found. Once, when all services are
/// registered.
void ConnectServices();
/// At each load, when the configuration has arrived.
void InitializeCurrencies();
void InitializeServices();

}  // namespace economy
