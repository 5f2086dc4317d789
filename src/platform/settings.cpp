/*
 * Fills a record from one member of platform.json. The constructor parses the file and keeps only
 * that member's object; VisitFields then calls the reader with the fields, and Read looks each one
 * up by name.
 */
#include "platform/settings.h"

#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/log.h"

namespace platform {

struct SettingsReader::Member {
    nlohmann::json json;

    template <class T>
    void Read(const char* name, T& value) const {
        auto found = json.find(name);
        // A value of the wrong type throws before the assignment, so the default stays. The guard
        // covers a single field, and the others are still read.
        if (found != json.end()) engine::log::Guard("platform.json", [&] { value = found->get<T>(); });
    }
};

SettingsReader::SettingsReader(const std::filesystem::path& folder, const char* member)
    : _member(std::make_unique<Member>()) {
    // In an empty object no name is found, so a missing file or member leaves the defaults.
    _member->json = nlohmann::json::object();
    std::ifstream file(folder / "platform.json");
    if (!file) return;
    engine::log::Guard("platform.json", [&] {
        auto all = nlohmann::json::parse(file);
        if (all.contains(member) && all[member].is_object()) _member->json = all[member];
    });
}

// Defined here because the unique_ptr can only delete Member where the type is complete.
SettingsReader::~SettingsReader() = default;

void SettingsReader::operator()(const char* name, bool& value) const {
    _member->Read(name, value);
}
void SettingsReader::operator()(const char* name, int& value) const {
    _member->Read(name, value);
}
void SettingsReader::operator()(const char* name, float& value) const {
    _member->Read(name, value);
}
void SettingsReader::operator()(const char* name, std::string& value) const {
    _member->Read(name, value);
}

}  // namespace platform
