#include "config/error_events.h"

namespace config {

engine::Signal<const ErrorEvent&>& ErrorEvents() {
    static engine::Signal<const ErrorEvent&> events;
    return events;
}

}  // namespace config
