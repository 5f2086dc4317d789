#include "frame/record.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

#include "engine/log.h"
#include "frame/new_names.h"

namespace frame {

namespace {

[[noreturn]] void Mismatch(const Json& json, const char* wanted) {
    throw JsonError(fmt::format("expected {} but found {}", wanted, json.type_name()));
}

bool areNewNamesAllowed = false;

/// Collects what is left out while a player's data is read. Null when any fault makes the whole text
/// unreadable.
std::string* leftOut = nullptr;

void ReadItem(const std::function<void()>& read) {
    if (!leftOut) return read();
    try {
        read();
    } catch (const JsonError& error) {
        *leftOut += leftOut->empty() ? "" : "; ";
        *leftOut += error.what();
    }
}

/// Lists in settings are limited, since the game goes through them again and again. The player's own lists
/// may be longer.
void CheckLength(const Json& list) {
    constexpr size_t Most = 1000;
    if (!leftOut && list.size() > Most)
        throw JsonError(fmt::format("a list of {} items is too long", list.size()));
}

template <class T>
void AppendNumber(std::string& text, T value) {
    char digits[40];
    auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
    text.append(digits, end);
    // Fractions keep their point even when they are whole, so that readers know their type.
    if constexpr (std::is_floating_point_v<T>)
        if (std::string_view(digits, size_t(end - digits)).find_first_of(".e") == std::string_view::npos)
            text += ".0";
}

}  // namespace

NewNamesAllowed::NewNamesAllowed() : _before(std::exchange(areNewNamesAllowed, true)) {}
NewNamesAllowed::~NewNamesAllowed() {
    areNewNamesAllowed = _before;
}

void JsonWriter::Write(bool value) {
    _text += value ? "true" : "false";
}
void JsonWriter::Write(int64_t value) {
    AppendNumber(_text, value);
}
void JsonWriter::Write(float value) {
    std::isfinite(value) ? AppendNumber(_text, value) : WriteNull();
}
void JsonWriter::Write(double value) {
    std::isfinite(value) ? AppendNumber(_text, value) : WriteNull();
}
void JsonWriter::WriteNull() {
    _text += "null";
}

void JsonWriter::Write(std::string_view value) {
    static constexpr char hex[] = "0123456789abcdef";
    _text += '"';
    size_t plain = 0;
    for (size_t i = 0; i < value.size(); ++i) {
        auto c = static_cast<unsigned char>(value[i]);
        if (c >= 0x20 && c != '"' && c != '\\') continue;
        _text.append(value, plain, i - plain);
        plain = i + 1;
        if (c == '"' || c == '\\')
            (_text += '\\') += char(c);
        else if (c == '\n')
            _text += "\\n";
        else if (c == '\t')
            _text += "\\t";
        else if (c == '\r')
            _text += "\\r";
        else
            ((_text += "\\u00") += hex[c >> 4]) += hex[c & 15];
    }
    _text.append(value, plain);
    _text += '"';
}

void JsonWriter::Open(char bracket) {
    _text += bracket;
    _first = true;
}

void JsonWriter::Close(char bracket) {
    _text += bracket;
    _first = false;
}

void JsonWriter::Separate() {
    if (!_first) _text += ',';
    _first = false;
}

void JsonWriter::Name(std::string_view name) {
    Separate();
    Write(name);
    _text += ':';
}

JsonReader::JsonReader(const Json& object) : _object(object) {
    if (!object.is_object()) Mismatch(object, "an object");
}

void JsonReader::Read(const Json& json, bool& value) {
    if (json.is_boolean())
        value = json.get<bool>();
    else if (json.is_number_integer())
        value = json.get<int64_t>() != 0;
    else
        Mismatch(json, "true or false");
}

void JsonReader::Read(const Json& json, int64_t& value) {
    constexpr auto least = std::numeric_limits<int64_t>::min(), most = std::numeric_limits<int64_t>::max();
    if (json.is_number_unsigned()) {
        value = int64_t(std::min(json.get<uint64_t>(), uint64_t(most)));
    } else if (json.is_number_integer()) {
        value = json.get<int64_t>();
    } else if (json.is_number_float() && json.get<double>() == std::floor(json.get<double>())) {
        const double number = json.get<double>();
        value = std::abs(number) < 9e18 ? int64_t(number) : number < 0 ? least : most;
    } else {
        Mismatch(json, "a whole number");
    }
}

void JsonReader::Read(const Json& json, int& value) {
    int64_t wide = 0;
    Read(json, wide);
    using Limits = std::numeric_limits<int>;
    value = int(std::clamp<int64_t>(wide, Limits::min(), Limits::max()));
}

void JsonReader::Read(const Json& json, double& value) {
    if (!json.is_number()) Mismatch(json, "a number");
    value = json.get<double>();
}

void JsonReader::Read(const Json& json, float& value) {
    double wide = 0;
    Read(json, wide);
    using Limits = std::numeric_limits<float>;
    value = float(std::clamp<double>(wide, Limits::lowest(), Limits::max()));
}

void JsonReader::Read(const Json& json, std::string& value) {
    if (!json.is_string()) Mismatch(json, "a text");
    value = json.get_ref<const std::string&>();
}

int64_t JsonReader::ReadEnum(const Json& json, std::span<const std::string_view> names) {
    if (json.is_string()) {
        const std::string_view name = json.get_ref<const std::string&>();
        const auto found = name.empty() ? names.end() : std::ranges::find(names, name);
        if (found != names.end()) return found - names.begin();
        const auto fault = fmt::format("'{}' is no name of such a value", name);
        if (!areNewNamesAllowed) throw JsonError(fault);
        engine::log::Warning("{}", fault);
        return UnknownName;
    }
    int number = 0;
    Read(json, number);
    return number;
}

const Json* JsonReader::Member(const char* name) const {
    auto found = _object.find(name);
    return found == _object.end() || found->is_null() ? nullptr : &*found;
}

bool JsonReader::IsNull(const char* name) const {
    auto found = _object.find(name);
    return found != _object.end() && found->is_null();
}

void JsonReader::Refuse(const char* brokenRule) {
    throw JsonError(fmt::format("the record can't be used: {}", brokenRule));
}

void JsonReader::ForEachElement(const Json& json, const std::function<void(const Json&)>& visit) {
    if (!json.is_array()) Mismatch(json, "a list");
    CheckLength(json);
    for (const Json& element : json)
        if (!element.is_null()) ReadItem([&] { visit(element); });
}

void JsonReader::ForEachMember(const Json& json,
                               const std::function<void(const std::string&, const Json&)>& visit) {
    if (!json.is_object()) Mismatch(json, "an object");
    for (const auto& [name, member] : json.items())
        if (!member.is_null()) ReadItem([&] { visit(name, member); });
}

void WriteJson(JsonWriter& writer, const engine::Color& color) {
    auto byte = [](float channel) { return int(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255)); };
    writer.Write(
        fmt::format("#{:02X}{:02X}{:02X}{:02X}", byte(color.r), byte(color.g), byte(color.b), byte(color.a)));
}

namespace {

constexpr engine::Color Magenta{1, 0, 1, 1};

/// "#RGB", "#RGBA", "#RRGGBB" or "#RRGGBBAA".
engine::Color ParseColor(std::string_view text) {
    if (text.empty() || text[0] != '#') return Magenta;
    text.remove_prefix(1);
    uint32_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, 16);
    if (error != std::errc() || end != text.data() + text.size()) return Magenta;
    size_t digits = text.size() > 4 ? 2 : 1, channels = text.size() / digits;
    if (text.size() % digits || channels < 3 || channels > 4) return Magenta;
    uint32_t most = digits == 2 ? 255 : 15;
    auto channel = [&](size_t index) {
        return float(number >> (channels - 1 - index) * digits * 4 & most) / float(most);
    };
    return {channel(0), channel(1), channel(2), channels == 4 ? channel(3) : 1};
}

/// Every member must be there.
void ReadMembers(const Json& json, std::initializer_list<std::pair<const char*, float*>> members) {
    if (!json.is_object()) Mismatch(json, "an object");
    for (auto [name, value] : members) {
        auto found = json.find(name);
        if (found == json.end()) throw JsonError(fmt::format("the member \"{}\" is missing", name));
        JsonReader::Read(*found, *value);
    }
}

}  // namespace

void ReadJson(const Json& json, engine::Color& color) {
    if (json.is_object())
        ReadMembers(json, {{"r", &color.r}, {"g", &color.g}, {"b", &color.b}, {"a", &color.a}});
    else
        color = json.is_string() ? ParseColor(json.get_ref<const std::string&>()) : Magenta;
}

void WriteJson(JsonWriter& writer, const engine::Vec2& vector) {
    writer.Open('{');
    writer("x", vector.x);
    writer("y", vector.y);
    writer("z", 0.0f);
    writer.Close('}');
}

void ReadJson(const Json& json, engine::Vec2& vector) {
    ReadMembers(json, {{"x", &vector.x}, {"y", &vector.y}});
}

bool detail::ReadText(std::string_view text, const std::function<void(const Json&)>& read,
                      std::string* fault) {
    try {
        read(Json::parse(text));
        return true;
    } catch (const std::exception& error) {
        fault ? void(*fault = error.what()) : engine::log::Caught("reading JSON");
    }
    return false;
}

bool detail::SalvageText(std::string_view text, const std::function<void(const Json&)>& read,
                         std::string& fault) {
    std::string items, whole;
    auto* outer = std::exchange(leftOut, &items);
    const bool isRead = ReadText(text, read, &whole);
    leftOut = outer;
    fault = isRead ? items : whole;
    return isRead;
}

}  // namespace frame
