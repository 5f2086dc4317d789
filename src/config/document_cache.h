#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "config/remote_config.h"

namespace config {

/// The last downloaded copy of each configuration document, kept between two starts of the game. A copy is up
/// to date for the version and the file name under which it was downloaded.
class DocumentCache {
  public:
    explicit DocumentCache(std::filesystem::path folder) : _folder(std::move(folder)) {}

    /// Deletes the files of an earlier way of caching, once in the game's life.
    void CleanUpOnce() const;
    /// The text as downloaded, and whether it is encrypted.
    struct Copy {
        std::string Text;
        bool IsEncrypted;
    };
    std::optional<Copy> Find(const RemoteConfigManifest& manifest) const;
    /// A copy under any file name, if its version is at least this one.
    std::optional<Copy> FindAny(const std::string& key, int64_t oldestVersion) const;
    /// Throws when the file cannot be written. Then the earlier copy stays.
    void Store(const RemoteConfigManifest& manifest, const std::string& text) const;
    void Forget(const std::string& key) const;

  private:
    std::filesystem::path File(const std::string& key) const { return _folder / (key + ".json"); }
    std::optional<Copy> Read(const std::string& key) const;
    std::filesystem::path _folder;
};

}  // namespace config
