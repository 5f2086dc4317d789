#include "config/document_cache.h"

#include <fstream>
#include <iterator>

#include "engine/log.h"
#include "frame/saved.h"

namespace config {

namespace {

/// The version is a date on some servers, 202612270130, so it has two halves. Older versions of the game
/// stored only the lower one.
class SavedVersion {
  public:
    explicit SavedVersion(const std::string& key) : _low(key), _high(key + "_high") {}
    bool IsHasSaves() const { return _low.IsHasSaves(); }
    int64_t Value() const { return int64_t(_high.Value()) << 32 | uint32_t(_low.Value()); }
    void SetValue(int64_t version) const {
        _high = int(version >> 32);
        _low = int(version);
    }
    void Delete() const { _low.Delete(); }

  private:
    frame::SavedIntWrapper _low, _high;
};

struct Stored {
    SavedVersion version;
    frame::SavedBoolWrapper isEncrypted;
    frame::SavedStringWrapper configName;

    explicit Stored(const std::string& key)
        : version("config_version_" + key),
          isEncrypted("config_version_" + key + "_isEncrypted"),
          configName("config_version_" + key + "_configName") {}
};

}  // namespace

void DocumentCache::CleanUpOnce() const {
    frame::SavedBoolWrapper isDone("remote_config_key_cache_migration_completed");
    if (isDone) return;
    engine::log::Guard("cleaning the configuration cache", [&] {
        if (std::filesystem::exists(_folder))
            for (const auto& file : std::filesystem::directory_iterator(_folder))
                if (file.path().extension() == ".json") std::filesystem::remove(file);
        isDone = true;
    });
}

std::optional<DocumentCache::Copy> DocumentCache::Find(const RemoteConfigManifest& manifest) const {
    Stored stored(manifest.Key);
    if (!stored.version.IsHasSaves() || stored.version.Value() != manifest.Version ||
        stored.configName.Value() != manifest.ConfigName)
        return {};
    return Read(manifest.Key);
}

std::optional<DocumentCache::Copy> DocumentCache::FindAny(const std::string& key,
                                                          int64_t oldestVersion) const {
    Stored stored(key);
    if (!stored.version.IsHasSaves() || stored.version.Value() < oldestVersion) return {};
    return Read(key);
}

std::optional<DocumentCache::Copy> DocumentCache::Read(const std::string& key) const {
    std::ifstream stream(File(key), std::ios::binary);
    if (!stream) return {};
    return Copy{{std::istreambuf_iterator<char>(stream), {}}, Stored(key).isEncrypted};
}

void DocumentCache::Store(const RemoteConfigManifest& manifest, const std::string& text) const {
    std::filesystem::create_directories(_folder);
    std::filesystem::path temporary = _folder / "temp_config.json";
    std::ofstream stream(temporary, std::ios::binary);
    stream << text;
    stream.close();
    if (!stream) {
        std::error_code ignored;
        std::filesystem::remove(temporary, ignored);
        throw std::runtime_error("cannot write " + temporary.string());
    }
    // Only a whole new copy takes the earlier one's place.
    std::filesystem::rename(temporary, File(manifest.Key));
    Stored stored(manifest.Key);
    stored.configName = manifest.ConfigName;
    stored.isEncrypted = manifest.IsEncrypted;
    stored.version.SetValue(manifest.Version);
}

void DocumentCache::Forget(const std::string& key) const {
    Stored(key).version.Delete();
}

}  // namespace config
