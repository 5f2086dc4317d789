#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <variant>
#include <vector>

namespace engine {

using StoredValue = std::variant<std::monostate, int64_t, double, std::string>;
struct StoredRow {
    int64_t number;  ///< Of two rows with the same key, the later one has the higher number.
    std::vector<StoredValue> values;
};

/// Reads the rows of all tables in an SQLite file that SQLite itself can't open. Each page is read by itself,
/// so that a damaged one costs only its own rows. Rows from the write-ahead log are included. It changes no
/// file.
std::vector<StoredRow> SalvageRows(const std::filesystem::path& database);

}  // namespace engine
