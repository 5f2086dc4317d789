#pragma once

#include <fmt/core.h>

#include <functional>
#include <source_location>
#include <string_view>

/// The game's log: lines on the standard error stream, and a listener for the console of the debug tools.
namespace engine::log {

enum class Level { Info, Warning, Error };

void Write(Level level, std::string_view text);

template <class... Args>
void Info(fmt::format_string<Args...> text, Args&&... args) {
    Write(Level::Info, fmt::format(text, std::forward<Args>(args)...));
}
template <class... Args>
void Warning(fmt::format_string<Args...> text, Args&&... args) {
    Write(Level::Warning, fmt::format(text, std::forward<Args>(args)...));
}
template <class... Args>
void Error(fmt::format_string<Args...> text, Args&&... args) {
    Write(Level::Error, fmt::format(text, std::forward<Args>(args)...));
}

/// Called with every line; an empty function removes the listener.
void SetListener(std::function<void(Level, std::string_view)> listener);
/// Errors written since the start of the process; tests compare it before and after.
int ErrorCount();

/// Logs the exception that is being caught, with the place that threw it.
void Caught(std::string_view place);
/// The same for code that runs later: the place is the function that asked for it.
void Caught(std::string_view what, const std::source_location& askedFor);

/// Every call from the engine into the game goes through here or does the same: an exception is logged with
/// its place and the game goes on. Returns whether the call returned normally.
template <class Call, class... Place>
bool Guard(const char* what, Call&& call, const Place&... place) {
    try {
        call();
        return true;
    } catch (...) {
        Caught(what, place...);
    }
    return false;
}

}  // namespace engine::log
