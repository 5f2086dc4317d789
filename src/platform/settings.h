#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "engine/fields.h"
#include "engine/game_loop.h"

namespace platform {

/// Reads one service's member of platform.json, a file in the data folder that tells the local services how
/// to behave:
///
///     {"Device": {"SdkInt": 26, "Model": "old phone"}, "Ads": {"Fails": true}}
///
/// Each service declares its own record and asks for it by name. Members that are missing or have the wrong
/// type keep the record's defaults. Without the file all do.
class SettingsReader {
  public:
    SettingsReader(const std::filesystem::path& folder, const char* member);
    ~SettingsReader();
    void operator()(const char* name, bool& value) const;
    void operator()(const char* name, int& value) const;
    void operator()(const char* name, float& value) const;
    void operator()(const char* name, std::string& value) const;
    template <class T>
    requires std::is_enum_v<T>
    void operator()(const char* name, T& value) const {
        int number = int(value);
        (*this)(name, number);
        value = T(number);
    }

  private:
    struct Member;
    std::unique_ptr<Member> _member;
};

template <class T>
T Settings(const char* member, const std::filesystem::path& folder = engine::GameLoop::DataFolder()) {
    T record;
    SettingsReader reader(folder, member);
    record.VisitFields(reader);
    return record;
}

}  // namespace platform
