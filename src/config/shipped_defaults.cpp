#include "config/shipped_defaults.h"

#include <fstream>
#include <iterator>

#include "engine/log.h"

namespace config {

ShippedDefaults::ShippedDefaults(const std::filesystem::path& folder) {
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(folder, error)) {
        if (file.path().extension() != ".json") continue;
        std::ifstream stream(file.path(), std::ios::binary);
        _entries[file.path().stem().string()].Value.assign(std::istreambuf_iterator<char>(stream), {});
    }
    if (error)
        engine::log::Error("The shipped values in {} cannot be read: {}", folder.string(), error.message());
}

void ShippedDefaults::SetToAll(bool useAlwaysDefault) {
    _useAlwaysDefault = useAlwaysDefault;
    for (auto& [key, entry] : _entries) entry.UseAlwaysDefault = useAlwaysDefault;
}

const std::string& ShippedDefaults::Value(const std::string& key) const {
    static const std::string empty = "{}";
    auto found = _entries.find(key);
    return found == _entries.end() ? empty : found->second.Value;
}

int64_t ShippedDefaults::Version(const std::string& key) const {
    auto found = _entries.find(key);
    return found == _entries.end() ? 0 : found->second.Version;
}

bool ShippedDefaults::IsAlwaysDefault(const std::string& key) const {
    auto found = _entries.find(key);
    return found == _entries.end() ? _useAlwaysDefault : found->second.UseAlwaysDefault;
}

}  // namespace config
