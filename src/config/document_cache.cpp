#include "config/document_cache.h"

#include <fstream>
#include <iterator>

#include "engine/log.h"
#include "frame/saved.h"

namespace config {

namespace {

struct Stored {
    frame::SavedIntWrapper version;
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
    if (!stored.version.IsHasSaves() || stored.version != manifest.Version ||
        stored.configName.Value() != manifest.ConfigName)
        return {};
    return Read(manifest.Key);
}

std::optional<DocumentCache::Copy> DocumentCache::FindAny(const std::string& key, int oldestVersion) const {
    Stored stored(key);
    if (!stored.version.IsHasSaves() || stored.version < oldestVersion) return {};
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
    stored.version = manifest.Version;
}

void DocumentCache::Forget(const std::string& key) const {
    Stored(key).version.Delete();
}

}  // namespace config
