/*
 * Loads the database and its log into memory, lays the log's finished transactions over the file's
 * pages, and then reads each page in use as if it were a leaf of a table. Pages owns the bytes;
 * the other functions work on views into them, so it must outlive these. For each cell,
 * SalvageRows takes the row's length and number, Collect joins its parts, and ReadValues splits
 * them into values. Damage noticed on the way gives an empty optional, and that row is skipped.
 */
#include "engine/row_salvage.h"

#include <algorithm>
#include <bit>
#include <fstream>
#include <iterator>
#include <optional>
#include <set>
#include <string_view>
#include <utility>

namespace engine {

namespace {

using Bytes = std::string_view;

constexpr size_t UsualPageSize = 4096;
constexpr size_t FileHeaderSize = 100;

std::string ReadFile(const std::filesystem::path& path) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return {};
    std::ifstream stream(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

/// 0 beyond the end. Every caller that matters takes that for damage.
uint64_t Number(Bytes bytes, size_t at, size_t size) {
    uint64_t number = 0;
    for (size_t i = at; i < at + size && i < bytes.size(); ++i) number = number << 8 | uint8_t(bytes[i]);
    return number;
}

// Takes an SQLite varint off the front of the caller's view: seven bits per byte, highest first,
// until a byte below 0x80; a ninth byte gives all its eight bits. 0x81 0x01 becomes 1 << 7 | 1 =
// 129.
uint64_t TakeVariable(Bytes& bytes) {
    uint64_t number = 0;
    for (int i = 0; i < 9 && !bytes.empty(); ++i) {
        const auto byte = uint8_t(bytes.front());
        bytes.remove_prefix(1);
        if (i == 8) return number << 8 | byte;
        number = number << 7 | (byte & 0x7f);
        if (byte < 0x80) break;
    }
    return number;
}

/// The file's pages, with all finished changes from the log.
class Pages {
  public:
    explicit Pages(const std::filesystem::path& file)
        : _file(ReadFile(file)), _log(ReadFile(file.string() + "-wal")) {
        // 65536 doesn't fit into two bytes and is stored as 1.
        const size_t size = Number(_file, 16, 2) == 1 ? 65536 : Number(_file, 16, 2);
        if (_file.starts_with("SQLite format 3") && std::has_single_bit(size) && size >= 512) {
            _size = size;
            // The cap of 32 leaves at least 480 usable bytes, so that the subtractions in Collect
            // can't go below zero.
            _usable = size - std::min<size_t>(Number(_file, 20, 1), 32);
        }
        for (size_t at = 0; at < _file.size(); at += _size) _pages.push_back(Bytes(_file).substr(at, _size));
        // The log comes first, since it may replace page 1, from which FindUnused starts.
        ApplyLog();
        FindUnused();
    }

    size_t Count() const { return _pages.size(); }
    size_t Usable() const { return _usable; }
    /// Pages count from 1.
    Bytes Get(size_t number) const {
        return number < 1 || number > Count() ? Bytes() : _pages[number - 1].substr(0, _usable);
    }
    bool IsUnused(size_t number) const { return _unused.contains(number); }

  private:
    /// Two running sums over pairs of words.
    struct Sum {
        bool isBigEndian;
        uint32_t first = 0, second = 0;
        void Add(Bytes bytes) {
            for (size_t i = 0; i + 8 <= bytes.size(); i += 8) {
                first += Word(bytes, i) + second;
                second += Word(bytes, i + 4) + first;
            }
        }
        uint32_t Word(Bytes bytes, size_t at) const {
            const auto word = uint32_t(Number(bytes, at, 4));
            return isBigEndian ? word : __builtin_bswap32(word);
        }
        bool IsAt(Bytes bytes, size_t at) const {
            return Number(bytes, at, 4) == first && Number(bytes, at + 4, 4) == second;
        }
    };

    /// Everything after the last finished transaction or after a wrong sum is ignored.
    void ApplyLog() {
        constexpr size_t LogHeader = 32, FrameHeader = 24;
        const Bytes log = _log;
        if (log.size() < LogHeader || Number(log, 8, 4) != _size) return;
        Sum sum{Number(log, 3, 1) % 2 == 1};
        sum.Add(log.substr(0, 24));
        if (!sum.IsAt(log, 24)) return;
        std::vector<std::pair<size_t, Bytes>> transaction;
        for (size_t at = LogHeader; at + FrameHeader + _size <= log.size(); at += FrameHeader + _size) {
            const Bytes page = log.substr(at + FrameHeader, _size);
            // The sum runs on from the header through all frames, so one wrong frame makes every
            // later one unusable.
            sum.Add(log.substr(at, 8));
            sum.Add(page);
            // Each frame repeats bytes 16 to 23 of the header; leftovers from an earlier use of
            // the log carry others.
            if (log.substr(at + 8, 8) != log.substr(16, 8) || !sum.IsAt(log, at + 16)) return;
            transaction.emplace_back(Number(log, at, 4), page);
            // Only a transaction's last frame has a nonzero number here, the database's size in
            // pages.
            const size_t pagesAfterwards = Number(log, at + 4, 4);
            if (pagesAfterwards == 0) continue;
            // The limit stops a damaged number from asking for a huge list: with 10 pages and 3
            // frames, there are at most 13 afterwards.
            _pages.resize(std::min(pagesAfterwards, Count() + transaction.size()));
            for (const auto& [number, changed] : std::exchange(transaction, {}))
                if (number >= 1 && number <= Count()) _pages[number - 1] = changed;
        }
    }

    /// Unused pages may still hold rows that were deleted.
    void FindUnused() {
        size_t list = Number(Get(1), 32, 4);
        // Counting the rounds ends a list that runs in a circle.
        for (size_t i = 0; i < Count() && list != 0; ++i) {
            const Bytes page = Get(list);
            const size_t count = std::min<size_t>(Number(page, 4, 4), _usable / 4);
            _unused.insert(list);
            for (size_t n = 0; n < count; ++n) _unused.insert(Number(page, 8 + 4 * n, 4));
            list = Number(page, 0, 4);
        }
        // A damaged list could hide good pages.
        if (_unused.size() != Number(Get(1), 36, 4)) _unused.clear();
    }

    std::string _file, _log;
    size_t _size = UsualPageSize, _usable = UsualPageSize;
    std::vector<Bytes> _pages;
    std::set<size_t> _unused;
};

/// A row's bytes. They begin on its own page; long rows continue on others.
std::optional<std::string> Collect(const Pages& pages, Bytes cell, size_t size) {
    const size_t usable = pages.Usable(), most = usable - 35;
    if (size > pages.Count() * usable) return {};
    // With 4096 usable bytes, up to 4061 stay in the cell. Of 5000, 489 + 4511 % 4092 = 908 stay,
    // so that the other 4092 fill exactly one further page.
    size_t here = size;
    if (size > most) {
        const size_t least = (usable - 12) * 32 / 255 - 23;
        here = least + (size - least) % (usable - 4);
        if (here > most) here = least;
    }
    if (here > cell.size()) return {};
    std::string row(cell.substr(0, here));
    // The number of the next page follows the row's first part. Each round adds bytes, so even a
    // circle of pages comes to an end.
    for (size_t next = Number(cell, here, 4); row.size() < size;) {
        const Bytes page = pages.Get(next);
        if (page.size() < usable) return {};
        row += page.substr(4, size - row.size());
        next = Number(page, 0, 4);
    }
    return row;
}

// An empty optional means damage, while monostate is a stored null.
std::optional<StoredValue> TakeValue(Bytes& content, uint64_t type) {
    constexpr size_t IntegerSizes[] = {0, 1, 2, 3, 4, 6, 8, 8, 0, 0};
    if (type == 10 || type == 11) return {};
    // From 12 on, the type holds the length, even for blobs and odd for text: 19 is a text of (19
    // - 12) / 2 = 3 bytes.
    const uint64_t size = type < 10 ? IntegerSizes[type] : (type - 12) / 2;
    if (size > content.size()) return {};
    const Bytes bytes = content.substr(0, size);
    content.remove_prefix(size);
    if (type >= 12) return std::string(bytes);
    if (type == 0) return std::monostate();
    if (type >= 8) return int64_t(type - 8);
    const uint64_t bits = Number(bytes, 0, size);
    if (type == 7) return std::bit_cast<double>(bits);
    const int unusedBits = int(64 - 8 * size);
    // Shifting up and back copies the sign bit: the single byte 0xff becomes -1. Size is at least
    // 1 here, so the shift stays below 64.
    return int64_t(bits << unusedBits) >> unusedBits;
}

/// None unless every byte makes sense, which damage rarely leaves so.
std::optional<std::vector<StoredValue>> ReadValues(Bytes row) {
    Bytes types = row;
    // A row starts with the length of its list of types, which counts itself. In 03 01 09 05 the
    // types are 1 and 9, and the values 5 and 1. TakeVariable must run before types.size() is
    // read.
    const uint64_t size = TakeVariable(types), sizeOfSize = row.size() - types.size();
    if (size < sizeOfSize || size > row.size()) return {};
    types = types.substr(0, size - sizeOfSize);
    Bytes content = row.substr(size);
    std::vector<StoredValue> values;
    while (!types.empty()) {
        auto value = TakeValue(content, TakeVariable(types));
        if (!value) return {};
        values.push_back(std::move(*value));
    }
    if (!content.empty()) return {};
    return values;
}

}  // namespace

std::vector<StoredRow> SalvageRows(const std::filesystem::path& database) {
    const Pages pages(database);
    std::vector<StoredRow> rows;
    for (size_t number = 1; number <= pages.Count(); ++number) {
        const Bytes page = pages.Get(number);
        // The page's kind is not checked, since it may be damaged, too. Other kinds hold nothing that reads
        // as a row.
        const size_t header = number == 1 ? FileHeaderSize : 0;
        const size_t count = pages.IsUnused(number) ? 0 : Number(page, header + 3, 2);
        for (size_t i = 0; i < count && header + 8 + 2 * i < page.size(); ++i) {
            const size_t start = Number(page, header + 8 + 2 * i, 2);
            // A damaged pointer may lead into the header or beyond the page.
            if (start < header + 8 || start >= page.size()) continue;
            Bytes cell = page.substr(start);
            const uint64_t size = TakeVariable(cell), rowNumber = TakeVariable(cell);
            const auto row = Collect(pages, cell, size);
            if (!row) continue;
            if (auto values = ReadValues(*row)) rows.push_back({int64_t(rowNumber), std::move(*values)});
        }
    }
    return rows;
}

}  // namespace engine
