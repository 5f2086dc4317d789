#include "engine/log.h"

#include <atomic>
#include <cstdio>
#include <mutex>

namespace engine::log {

namespace {

std::atomic<int> errors = 0;
std::function<void(Level, std::string_view)> listener;
// The threads that decode pictures write lines, too.
std::recursive_mutex writing;

}  // namespace

void Write(Level level, std::string_view text) {
    constexpr const char* Names[] = {"info", "warning", "error"};
    if (level == Level::Error) ++errors;
    std::lock_guard lock(writing);
    // Drop what can't be written: the terminal may be closed by now, or the disk full.
    const std::string line = fmt::format("{}: {}\n", Names[int(level)], text);
    std::fwrite(line.data(), 1, line.size(), stderr);
    // A copy, since the listener may replace itself.
    if (auto listening = listener) listening(level, text);
}

void SetListener(std::function<void(Level, std::string_view)> newListener) {
    std::lock_guard lock(writing);
    listener = std::move(newListener);
}

int ErrorCount() {
    return errors;
}

void Caught(std::string_view place) {
    try {
        throw;
    } catch (const std::exception& error) {
        Error("{}: {}", place, error.what());
    } catch (...) {
        Error("{}: unknown exception", place);
    }
}

void Caught(std::string_view what, const std::source_location& askedFor) {
    Caught(fmt::format("{} of {}, line {}", what, askedFor.function_name(), askedFor.line()));
}

}  // namespace engine::log
