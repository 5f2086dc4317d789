#pragma once

namespace app {

/// Tells the notifications how live events and deliveries stand. Once, when all services are registered.
void ConnectNotificationSources();

}  // namespace app
