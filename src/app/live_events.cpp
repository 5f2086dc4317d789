#include "app/live_events.h"

#include "live/events_system.h"

namespace app {

void AddLiveEvents() {
    using enum live::UniqueEventType;
    [[maybe_unused]] auto& kinds = live::EventKinds();
}

}  // namespace app
