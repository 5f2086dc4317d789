#pragma once

#include <string>

#include "engine/signal.h"

namespace config {

enum class ErrorEventType { Undefined = 0, Debug = 1, Info = 2, Warning = 3, Error = 4, Critical = 5 };

/// A failure to report to the developers. Unless it is forced, it is sent only while the remote settings work
/// and ask for such reports.
struct ErrorEvent {
    ErrorEventType Type;
    std::string Message;
    bool IsForced;
};

/// The analytics service listens here, since lower layers can't call it.
engine::Signal<const ErrorEvent&>& ErrorEvents();

inline void SendErrorEvent(ErrorEventType type, std::string message) {
    ErrorEvents().Raise({type, std::move(message), false});
}
inline void ForceSendErrorEvent(ErrorEventType type, std::string message) {
    ErrorEvents().Raise({type, std::move(message), true});
}

}  // namespace config
