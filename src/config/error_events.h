#pragma once

#include <string>

#include "engine/signal.h"

namespace config {

enum class ErrorEventType { Undefined = 0, Debug = 1, Info = 2, Warning = 3, Error = 4, Critical = 5 };

/// A failure that the developers want to hear of. One that is not forced is sent only while the remote
/// settings are in order and ask for such reports.
struct ErrorEvent {
    ErrorEventType Type;
    std::string Message;
    bool IsForced;
};

/// Raised for every such failure below the analytics service, which listens.
engine::Signal<const ErrorEvent&>& ErrorEvents();

inline void SendErrorEvent(ErrorEventType type, std::string message) {
    ErrorEvents().Raise({type, std::move(message), false});
}
inline void ForceSendErrorEvent(ErrorEventType type, std::string message) {
    ErrorEvents().Raise({type, std::move(message), true});
}

}  // namespace config
