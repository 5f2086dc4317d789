#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

namespace test {

/// An empty folder that disappears with this object.
class TemporaryFolder {
  public:
    TemporaryFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "stickerloom-XXXXXX").string();
        _path = mkdtemp(name.data());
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

}  // namespace test
