#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace config {

/// The values that the game ships with: one JSON file a record, named by its key. A record without a file has
/// the defaults of its own fields.
class ShippedDefaults {
  public:
    struct Entry {
        bool UseAlwaysDefault = false;  ///< Never ask the network for this one.
        std::string Value;
        int64_t Version = 0;  ///< A document's version, as in its manifest.
    };

    ShippedDefaults() = default;
    explicit ShippedDefaults(const std::filesystem::path& folder);
    void Set(const std::string& key, Entry entry) { _entries[key] = std::move(entry); }
    void SetVersion(const std::string& key, int64_t version) {
        if (auto found = _entries.find(key); found != _entries.end()) found->second.Version = version;
    }
    /// Also for records without a file.
    void SetToAll(bool useAlwaysDefault);

    /// The empty object for a key without a file.
    const std::string& Value(const std::string& key) const;
    int64_t Version(const std::string& key) const;
    bool IsAlwaysDefault(const std::string& key) const;
    const std::map<std::string, Entry>& Entries() const { return _entries; }

  private:
    std::map<std::string, Entry> _entries;
    bool _useAlwaysDefault = false;
};

}  // namespace config
