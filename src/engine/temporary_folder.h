#pragma once

#include <stdlib.h>

#include <filesystem>
#include <stdexcept>
#include <string>

namespace engine {

/// An empty folder that disappears with this object. It lies in memory where there is such a place, so that
/// nobody waits for a disk.
class TemporaryFolder {
  public:
    TemporaryFolder() {
        std::string name = "/dev/shm/stickerloom-XXXXXX";
        if (!mkdtemp(name.data())) {
            name = (std::filesystem::temp_directory_path() / "stickerloom-XXXXXX").string();
            if (!mkdtemp(name.data())) throw std::runtime_error("no place for a temporary folder");
        }
        _path = name;
    }
    ~TemporaryFolder() {
        std::error_code error;
        std::filesystem::remove_all(_path, error);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    const std::filesystem::path& Path() const { return _path; }

  private:
    std::filesystem::path _path;
};

}  // namespace engine
