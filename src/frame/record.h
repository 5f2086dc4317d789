#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/enum_names.h"
#include "engine/fields.h"
#include "engine/math.h"

/// JSON for records, see engine/fields.h: their list of fields drives writing, reading and defaults. A
/// missing or null member keeps the field's default; unknown members are skipped; fields without a value are
/// not written. Enumerations are written as integers and read as integers or by name, "hard_curr".
namespace frame {

using Json = nlohmann::json;

struct JsonError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class JsonWriter;
class JsonReader;

template <class T>
concept Record = requires(T& record, JsonReader& reader) {
    record.VisitFields(reader);
};
/// Colours are texts like "#FF8040FF"; a text that is no colour reads as magenta. Vectors are objects with
/// "x", "y" and "z".
void WriteJson(JsonWriter& writer, const engine::Color& color);
void ReadJson(const Json& json, engine::Color& color);
void WriteJson(JsonWriter& writer, const engine::Vec2& vector);
void ReadJson(const Json& json, engine::Vec2& vector);

/// Types with a JSON form of their own have these two functions in their namespace. For types that also have
/// ReadNull, a null is a value instead of keeping the default.
template <class T>
concept CustomJson = requires(JsonWriter& writer, const T& value, const Json& json, T& target) {
    WriteJson(writer, value);
    ReadJson(json, target);
};

/// Appends values to a text. Numbers take their shortest form that reads back the same.
class JsonWriter {
  public:
    void operator()(const char* name, const auto& value) {
        if (IsNone(value)) return;
        Name(name);
        Write(value);
    }

    void Write(bool value);
    void Write(int value) { Write(int64_t(value)); }
    void Write(int64_t value);
    void Write(float value);
    void Write(double value);
    void Write(std::string_view value);
    void Write(const std::string& value) { Write(std::string_view(value)); }
    template <class T>
    requires std::is_enum_v<T>
    void Write(T value) { Write(int64_t(value)); }
    template <class T>
    void Write(const std::optional<T>& value) {
        value ? Write(*value) : WriteNull();
    }
    template <class T>
    void Write(const std::shared_ptr<T>& value) {
        value ? Write(*value) : WriteNull();
    }
    template <class T>
    void Write(const std::vector<T>& list) {
        Open('[');
        for (const auto& item : list) Separate(), Write(static_cast<const T&>(item));
        Close(']');
    }
    template <class T>
    void Write(const std::map<std::string, T>& map) {
        Open('{');
        for (const auto& [name, value] : map) Name(name), Write(value);
        Close('}');
    }
    template <Record T>
    void Write(const T& record) {
        Open('{');
        const_cast<T&>(record).VisitFields(*this);  // the visitor only reads
        Close('}');
    }
    template <CustomJson T>
    requires(!Record<T>) void Write(const T& value) { WriteJson(*this, value); }

    void WriteNull();
    void Open(char bracket);
    void Close(char bracket);
    void Name(std::string_view name);
    void Separate();
    std::string Take() { return std::move(_text); }

  private:
    template <class T>
    static bool IsNone(const T& value) {
        if constexpr (requires { value.has_value(); })
            return !value.has_value();
        else if constexpr (requires {
                               value.get();
                               value.use_count();
                           })
            return !value;
        else if constexpr (requires { value.IsNone(); })
            return value.IsNone();
        else
            return false;
    }
    std::string _text;
    bool _first = true;
};

/// Reads the members of one JSON object into the fields of a record. Throws JsonError on a value that has the
/// wrong type or that the record doesn't accept.
class JsonReader {
  public:
    explicit JsonReader(const Json& object);
    void operator()(const char* name, auto& field) {
        if (const Json* member = Member(name))
            Read(*member, field);
        else if constexpr (requires { ReadNull(field); })
            if (IsNull(name)) ReadNull(field);
    }

    static void Read(const Json& json, bool& value);
    static void Read(const Json& json, int& value);
    static void Read(const Json& json, int64_t& value);
    static void Read(const Json& json, float& value);
    static void Read(const Json& json, double& value);
    static void Read(const Json& json, std::string& value);
    template <class T>
    requires std::is_enum_v<T>
    static void Read(const Json& json, T& value) { value = T(ReadEnum(json, engine::EnumNames<T>)); }
    template <class T>
    static void Read(const Json& json, std::optional<T>& value) {
        Read(json, value.emplace());
    }
    template <class T>
    static void Read(const Json& json, std::shared_ptr<T>& value) {
        auto read = std::make_shared<std::remove_const_t<T>>();
        Read(json, *read);
        value = std::move(read);
    }
    template <class T>
    static void Read(const Json& json, std::vector<T>& list) {
        list.clear();
        ForEachElement(json, [&list](const Json& element) {
            T item{};
            Read(element, item);
            list.push_back(std::move(item));
        });
    }
    template <class T>
    static void Read(const Json& json, std::map<std::string, T>& map) {
        map.clear();
        ForEachMember(json, [&map](const std::string& name, const Json& member) {
            T item{};
            Read(member, item);
            map[name] = std::move(item);
        });
    }
    template <Record T>
    static void Read(const Json& json, T& record) {
        JsonReader reader(json);
        record.VisitFields(reader);
        CheckRules(record);
    }
    template <CustomJson T>
    requires(!Record<T>) static void Read(const Json& json, T& value) { ReadJson(json, value); }

  private:
    static int64_t ReadEnum(const Json& json, std::span<const std::string_view> names);
    /// Null for a missing or null member.
    const Json* Member(const char* name) const;
    bool IsNull(const char* name) const;
    /// A record's defaults may also break its rules, as when a list has to hold something.
    template <class T>
    static void CheckRules(T& value) {
        if constexpr (requires { value.MakeUsable(); })
            if (const char* rule = value.MakeUsable()) Refuse(rule);
    }
    [[noreturn]] static void Refuse(const char* brokenRule);
    /// Leaves out null elements.
    static void ForEachElement(const Json& json, const std::function<void(const Json&)>& visit);
    static void ForEachMember(const Json& json,
                              const std::function<void(const std::string&, const Json&)>& visit);
    const Json& _object;
};

namespace detail {
/// Parses the text and hands it to `read`. Returns false on any failure, which is logged or put into `fault`.
bool ReadText(std::string_view text, const std::function<void(const Json&)>& read, std::string* fault);
bool SalvageText(std::string_view text, const std::function<void(const Json&)>& read, std::string& fault);
}  // namespace detail

template <class T>
std::string ToJson(const T& value) {
    JsonWriter writer;
    writer.Write(value);
    return writer.Take();
}

/// None for a text with any fault. The fault is logged, or put into `fault` when the caller passes that. An
/// empty text also gives none, but is no fault.
template <class T>
std::optional<T> TryFromJson(std::string_view text, std::string* fault = nullptr) {
    if (text.empty()) return {};
    T value{};
    auto read = [&value](const Json& json) { JsonReader::Read(json, value); };
    if (!detail::ReadText(text, read, fault)) return {};
    return value;
}

/// For data of the player: a list's item that can't be read is left out, and all others are kept. `fault`
/// names everything that was left out, also when there is a value.
template <class T>
std::optional<T> Salvage(std::string_view text, std::string& fault) {
    if (text.empty()) return {};
    T value{};
    auto read = [&value](const Json& json) { JsonReader::Read(json, value); };
    if (!detail::SalvageText(text, read, fault)) return {};
    return value;
}

/// A text with any fault gives the record's defaults, never a half-read record.
template <class T>
T FromJson(std::string_view text) {
    auto value = TryFromJson<T>(text);
    return value ? std::move(*value) : T{};
}

}  // namespace frame
