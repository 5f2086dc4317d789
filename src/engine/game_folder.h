#pragma once

#include <filesystem>
#include <optional>

#include "engine/temporary_folder.h"

namespace engine {

/// The folder in which a game keeps what it stores, for as long as this object lives. Two games in one folder
/// would overwrite each other's changes, so it can't be opened a second time.
class GameFolder {
  public:
    /// Without a path it is a temporary folder.
    explicit GameFolder(const std::filesystem::path& path);
    ~GameFolder();
    GameFolder(const GameFolder&) = delete;
    GameFolder& operator=(const GameFolder&) = delete;
    const std::filesystem::path& Path() const { return _path; }

    /// Where the player's own game lies. Only the program itself asks for it: tests and benchmarks must never
    /// touch what somebody has played for.
    static std::filesystem::path OfPlayer();

  private:
    std::optional<TemporaryFolder> _temporary;
    std::filesystem::path _path;
    int _lock = -1;
};

}  // namespace engine
