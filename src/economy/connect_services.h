#pragma once

namespace economy {

/// Lets lower layers read the player's balances and purchases. Call it once, when all services are
/// registered.
void ConnectServices();
/// Call it at each load, when the configuration has arrived.
void InitializeCurrencies();
void InitializeServices();

}  // namespace economy
