#pragma once

#include <fstream>
#include <string_view>

#include "support/temporary_folder.h"

namespace test {

/// The game that starts next in this folder gets these remote settings from its server.
inline void ServeSettings(const TemporaryFolder& data, std::string_view settings) {
    std::ofstream(data.Path() / "settings.json") << settings;
    std::ofstream(data.Path() / "platform.json")
        << R"({"Server": {"Address": ")" << data.Path().string() << R"("}})";
}

}  // namespace test
