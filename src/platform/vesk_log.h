#pragma once

#include "engine/log.h"

/// The log of the publisher's packages, which can be made quieter than the game's.
namespace platform::VeskLog {

enum class Level { None, Minimal, Verbose };
/// Verbose writes everything, Minimal only what is marked so, None nothing.
inline Level Configured = Level::Verbose;

inline bool IsWritten(Level level) {
    return Configured == Level::Verbose || (Configured == Level::Minimal && level == Level::Minimal);
}
inline void Log(std::string_view message, Level level) {
    if (IsWritten(level)) engine::log::Write(engine::log::Level::Info, message);
}
inline void LogWarning(std::string_view message, Level level) {
    if (IsWritten(level)) engine::log::Write(engine::log::Level::Warning, message);
}
inline void LogError(std::string_view message, Level level) {
    if (IsWritten(level)) engine::log::Write(engine::log::Level::Error, message);
}

}  // namespace platform::VeskLog
