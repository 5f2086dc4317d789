/*
 * Turns a text map into a flat byte string and back. ToArray appends records through Writer, and
 * FromArray reads the same sequence through Reader, so a change to one needs the matching change
 * in the other. Reader doesn't throw on bad input but drops its flag, which FromArray checks
 * before it hands out the map.
 */
#include "services/cloud/text_map_blob.h"

#include <cstdint>

namespace services {

namespace {

enum RecordType : uint8_t { Header = 0, BinaryObjectString = 6, MessageEnd = 11, ArraySingleString = 17 };
constexpr int32_t ArrayId = 1;

struct Writer {
    std::string bytes;
    void Byte(uint8_t value) { bytes.push_back(char(value)); }
    void Number(int32_t value) {
        // Low byte first. The cast to unsigned makes -1 come out as four 0xFF bytes.
        for (int shift = 0; shift < 32; shift += 8) Byte(uint8_t(uint32_t(value) >> shift));
    }
    // The length goes first, seven bits to a byte from the low end, and the high bit says that
    // more follow: 300 becomes 0xAC 0x02.
    void Text(const std::string& text) {
        size_t size = text.size();
        for (; size >= 0x80; size >>= 7) Byte(uint8_t(size | 0x80));
        Byte(uint8_t(size));
        bytes += text;
    }
};

/// Stops at the first unexpected byte; from then on everything reads as empty.
struct Reader {
    std::string_view rest;
    bool good = true;

    uint8_t Byte() {
        if (rest.empty()) return good = false, uint8_t(0);
        uint8_t value = uint8_t(rest.front());
        rest.remove_prefix(1);
        return value;
    }
    int32_t Number() {
        uint32_t value = 0;
        for (int shift = 0; shift < 32; shift += 8) value |= uint32_t(Byte()) << shift;
        return int32_t(value);
    }
    void Expect(RecordType type) { good &= Byte() == type; }
    std::string Text() {
        uint64_t size = 0;
        for (int shift = 0; shift < 35; shift += 7) {
            uint8_t part = Byte();
            size |= uint64_t(part & 0x7f) << shift;
            if (part < 0x80) break;
        }
        // Checked before the text is cut out, so a false length can't reach past the input.
        if (size > rest.size()) return good = false, "";
        std::string text(rest.substr(0, size));
        rest.remove_prefix(size);
        return text;
    }
    std::string Member() {
        Expect(BinaryObjectString);
        // The id is skipped without comparing it.
        Number();
        return Text();
    }
};

}  // namespace

std::string ToArray(const TextMap& map) {
    Writer writer;
    writer.Byte(Header);
    for (int32_t value : {ArrayId, -1, 1, 0}) writer.Number(value);  // root, header, version 1.0
    writer.Byte(ArraySingleString);
    writer.Number(ArrayId);
    writer.Number(int32_t(map.size() * 2));
    int32_t id = ArrayId;
    for (const auto& [name, value] : map)
        for (const auto* text : {&name, &value}) {
            writer.Byte(BinaryObjectString);
            writer.Number(++id);
            writer.Text(*text);
        }
    writer.Byte(MessageEnd);
    return writer.bytes;
}

std::optional<TextMap> FromArray(std::string_view bytes) {
    Reader reader{bytes};
    reader.Expect(Header);
    for (int32_t value : {ArrayId, -1, 1, 0}) reader.good &= reader.Number() == value;
    reader.Expect(ArraySingleString);
    reader.Number();
    const int32_t count = reader.Number();
    TextMap map;
    // A count of zero or less reads no pair, and a huge one ends at the first failed read.
    for (int32_t i = 0; i + 1 < count && reader.good; i += 2) {
        // The name needs its own statement: in one assignment the right side, the value, would be
        // read first.
        std::string name = reader.Member();
        map[name] = reader.Member();
    }
    reader.Expect(MessageEnd);
    if (!reader.good || count % 2 != 0 || !reader.rest.empty()) return {};
    return map;
}

}  // namespace services
