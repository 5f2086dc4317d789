#pragma once

#include <limits>
#include <string>

#include "engine/preferences.h"
#include "frame/record.h"

namespace frame {

/// Sums that stay at the end of their range instead of wrapping around.
int SafeSum(int64_t a, int64_t b);

/// Copies a stored text that can't be fully read to its key + "_unreadable", before anything is written over
/// it. This is logged once.
void PutAside(const std::string& key, const std::string& text, const std::string& fault);

/// The range of a stored number.
template <class T>
struct Limits {
    T Least = std::numeric_limits<T>::lowest(), Most = std::numeric_limits<T>::max();
};

namespace detail {
void ReportOutside(const std::string& key, double value);

template <class T>
concept Number = std::is_same_v<T, int> || std::is_same_v<T, float>;
struct NoLimits {};

inline int Load(std::string_view key, int fallback) {
    return engine::Preferences::GetInt(key, fallback);
}
inline float Load(std::string_view key, float fallback) {
    return engine::Preferences::GetFloat(key, fallback);
}
inline std::string Load(std::string_view key, const std::string& fallback) {
    return engine::Preferences::GetString(key, fallback);
}
/// Only 1 is true; another writer may have left any number.
inline bool Load(std::string_view key, bool fallback) {
    return engine::Preferences::GetInt(key, fallback ? 1 : 0) == 1;
}
inline void Store(std::string_view key, int value) {
    engine::Preferences::SetInt(key, value);
}
inline void Store(std::string_view key, float value) {
    engine::Preferences::SetFloat(key, value);
}
inline void Store(std::string_view key, const std::string& value) {
    engine::Preferences::SetString(key, value);
}
inline void Store(std::string_view key, bool value) {
    engine::Preferences::SetInt(key, value ? 1 : 0);
}
template <class T>
requires std::is_enum_v<T> T Load(std::string_view key, T fallback) {
    return T(engine::Preferences::GetInt(key, int(fallback)));
}
template <class T>
requires std::is_enum_v<T>
void Store(std::string_view key, T value) {
    engine::Preferences::SetInt(key, int(value));
}
}  // namespace detail

/// One value that the game remembers between two starts. The object holds only key and default, no copy, so
/// all objects with the same key see the same value. Give limits to a number that something loops over or
/// that is a length of time: a stored number outside them counts as never stored.
template <class T>
class Saved {
  public:
    using Range = std::conditional_t<detail::Number<T>, Limits<T>, detail::NoLimits>;

    explicit Saved(std::string key, T fallback = {}, Range range = {})
        : _key(std::move(key)), _default(std::move(fallback)), _range(range) {}
    Saved(const Saved&) = default;
    Saved(Saved&&) = default;
    /// `a = b` could mean the value or the key, so write `a = b.Value()`.
    Saved& operator=(const Saved&) = delete;
    Saved& operator=(Saved&&) = default;
    T Value() const {
        T value = detail::Load(_key, _default);
        return IsUsable(value) ? value : _default;
    }
    void SetValue(const T& value) const { detail::Store(_key, value); }
    operator T() const { return Value(); }
    const Saved& operator=(const T& value) const {
        SetValue(value);
        return *this;
    }
    /// Stays at the end of the type's range instead of wrapping around.
    const Saved& operator+=(const T& more) const {
        if constexpr (std::is_same_v<T, int>)
            return *this = SafeSum(Value(), more);
        else
            return *this = Value() + more;
    }
    bool IsHasSaves() const {
        if (!engine::Preferences::Has(_key)) return false;
        if constexpr (detail::Number<T>) return IsUsable(detail::Load(_key, _default));
        return true;
    }
    void Delete() const { engine::Preferences::Delete(_key); }
    const std::string& Key() const { return _key; }
    /// Sets the value that is read while nothing is stored.
    void SetDefault(T fallback) { _default = std::move(fallback); }

  private:
    bool IsUsable(const T& value) const {
        if constexpr (detail::Number<T>)
            if (!engine::Within(value, _range.Least, _range.Most)) {
                detail::ReportOutside(_key, value);
                return false;
            }
        return true;
    }
    std::string _key;
    T _default;
    [[no_unique_address]] Range _range;
};

using SavedIntWrapper = Saved<int>;
using SavedFloatWrapper = Saved<float>;
using SavedStringWrapper = Saved<std::string>;
using SavedBoolWrapper = Saved<bool>;

/// Reads a player's stored record as far as that is possible. A text with any fault is put aside first. None
/// when nothing of it can be read.
template <class T>
std::optional<T> ReadKept(const std::string& key, const std::string& text) {
    std::string fault;
    auto value = Salvage<T>(text, fault);
    if (!fault.empty()) PutAside(key, text, fault);
    return value;
}

/// A record kept as JSON under one key.
template <class T>
class SavedRecord {
  public:
    explicit SavedRecord(std::string key) : _text(std::move(key)) {}
    /// None when nothing is stored or nothing of it can be read.
    std::optional<T> TryValue() const { return ReadKept<T>(_text.Key(), _text.Value()); }
    /// The record's defaults when TryValue gives none.
    T Value() const {
        auto value = TryValue();
        return value ? std::move(*value) : T{};
    }
    void SetValue(const T& value) const { _text.SetValue(ToJson(value)); }
    bool IsHasSaves() const { return _text.IsHasSaves(); }
    void Delete() const { _text.Delete(); }

  private:
    SavedStringWrapper _text;
};

}  // namespace frame
