#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "config/remote_config.h"

namespace config {

/// The last downloaded copy of each configuration document, kept between two starts of the game. A copy is up to
/// date for the version and the file name under which it was downloaded.
class DocumentCache {
  public:
    explicit DocumentCache(std::filesystem::path folder) : _folder(std::move(folder)) {}

    /// Deletes, once in the game's life, what an earlier way of caching has left.
    void CleanUpOnce() const;
    /// The text as it was downloaded, and whether it is enciphered.
    struct Copy {
        std::string Text;
        bool IsEncrypted;
    };
    std::optional<Copy> Find(const RemoteConfigManifest& manifest) const;
    /// Whatever its name, if it is at least of that version.
    std::optional<Copy> FindAny(const std::string& key, int oldestVersion) const;
    /// Throws when the file cannot be written; the copy before then stays out of use.
    void Store(const RemoteConfigManifest& manifest, const std::string& text) const;
    void Forget(const std::string& key) const;

  private:
    std::filesystem::path File(const std::string& key) const { return _folder / (key + ".json"); }
    std::optional<Copy> Read(const std::string& key) const;
    std::filesystem::path _folder;
};

}  // namespace config
