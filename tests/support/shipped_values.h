#pragma once

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "config/shipped_defaults.h"
#include "engine/game_loop.h"
#include "frame/record.h"

namespace test {

/// Every member of the file must arrive in the record. Otherwise a misspelt member would be skipped without
/// notice.
inline void ExpectArrived(const nlohmann::json& written, const nlohmann::json& read,
                          const std::string& place) {
    if (written.is_object() && read.is_object()) {
        for (const auto& [name, member] : written.items())
            read.contains(name) ? ExpectArrived(member, read[name], place + "." + name)
                                : void(ADD_FAILURE() << place << " has no member " << name);
    } else if (written.is_array() && read.is_array() && written.size() == read.size()) {
        for (size_t i = 0; i < written.size(); ++i)
            ExpectArrived(written[i], read[i], place + "[" + std::to_string(i) + "]");
    } else if (written.is_string() && read.is_number_integer()) {
        // The name of an enumeration's value: the reader throws on an unknown one.
    } else if (written.is_object() && read.is_string()) {
        EXPECT_NE(read, "#FF00FFFF") << place << ": an unreadable colour is magenta";
    } else if (written.is_number() && read.is_number()) {
        EXPECT_FLOAT_EQ(written.get<float>(), read.get<float>()) << place;
    } else {
        EXPECT_EQ(written, read) << place;
    }
}

/// Checks the value that a record of the settings or a configuration document ships with. Returns its key.
template <class T>
std::string ExpectShippedValueReads() {
    std::string folder = (engine::GameLoop::ContentFolder() / "config/").string(), key;
    if constexpr (requires { T::ConfigKey; })
        folder += "settings", key = T::ConfigKey;
    else
        folder += "documents", key = T::DocumentKey;
    std::string text = config::ShippedDefaults(folder).Value(key);
    auto record = frame::TryFromJson<T>(text);
    EXPECT_TRUE(record) << key;
    if (record)
        ExpectArrived(nlohmann::json::parse(text), nlohmann::json::parse(frame::ToJson(*record)), key);
    return key;
}

}  // namespace test
