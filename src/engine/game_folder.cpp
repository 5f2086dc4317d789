#include "engine/game_folder.h"

#include <SDL2/SDL_error.h>
#include <SDL2/SDL_filesystem.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <thread>

namespace engine {

namespace {

/// The system itself unlocks the folder of a game that was killed.
int Lock(const std::filesystem::path& folder) {
    using namespace std::chrono_literals;
    const int file = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // A game that has just been closed may need a moment to end. Where folders can't be locked, the game is
    // played all the same.
    for (auto left = 1000ms; flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; left -= 50ms) {
        if (left <= 0ms) {
            close(file);
            throw std::runtime_error("it is already open");
        }
        std::this_thread::sleep_for(50ms);
    }
    return file;
}

}  // namespace

GameFolder::GameFolder(const std::filesystem::path& path) {
    if (path.empty()) _temporary.emplace();
    _path = _temporary ? _temporary->Path() : path;
    std::error_code error;
    std::filesystem::create_directories(_path, error);
    if (error)
        throw std::runtime_error(
            fmt::format("the folder {} can't be made: {}", _path.string(), error.message()));
    _lock = Lock(_path);
}

GameFolder::~GameFolder() {
    if (_lock < 0) return;
    // A process that was forked meanwhile still holds the file, and with it the lock.
    flock(_lock, LOCK_UN);
    close(_lock);
}

std::filesystem::path GameFolder::OfPlayer() {
    char* folder = SDL_GetPrefPath("", "Stickerloom");
    if (!folder)
        throw std::runtime_error(fmt::format(
            "no folder for the player's data, unless you give one with --data: {}", SDL_GetError()));
    const std::filesystem::path path(folder);
    SDL_free(folder);
    return path;
}

}  // namespace engine
