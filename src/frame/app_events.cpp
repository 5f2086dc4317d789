/*
 * Keeps each signal in a function-local static, so even code that runs during static
 * initialization can subscribe.
 */
#include "frame/app_events.h"

namespace frame::AppEvents {

engine::Signal<>& OnPause() {
    static engine::Signal<> event;
    return event;
}

engine::Signal<>& OnLatePause() {
    static engine::Signal<> event;
    return event;
}

engine::Signal<>& OnUnPause() {
    static engine::Signal<> event;
    return event;
}

}  // namespace frame::AppEvents
