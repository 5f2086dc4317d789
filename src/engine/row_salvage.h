#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <variant>
#include <vector>

namespace engine {

using StoredValue = std::variant<std::monostate, int64_t, double, std::string>;
struct StoredRow {
    int64_t number;  ///< Of two rows with the same key the later one has the higher.
    std::vector<StoredValue> values;
};

/// The rows of all tables in an SQLite file, for when SQLite itself can't open it: each page is read for its
/// own sake, so that a damaged one costs no more than its rows. What is still in the write-ahead log counts.
/// Changes nothing, not even beside the file.
std::vector<StoredRow> SalvageRows(const std::filesystem::path& database);

}  // namespace engine
