#pragma once

namespace app {

/// Lets notifications read the state of live events and deliveries. Call it once, when all services are
/// registered.
void ConnectNotificationSources();

}  // namespace app
