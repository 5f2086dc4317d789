#pragma once

#include <string>

#include "engine/preferences.h"
#include "frame/record.h"

namespace frame {

namespace detail {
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

/// One value that the game remembers between two starts: a key, a default and nothing else. It keeps no copy,
/// so any number of them on one key see the same value.
template <class T>
class Saved {
  public:
    explicit Saved(std::string key, T fallback = {}) : _key(std::move(key)), _default(std::move(fallback)) {}
    Saved(const Saved&) = default;
    Saved(Saved&&) = default;
    /// `a = b` could mean the value or the key: write `a = b.Value()`.
    Saved& operator=(const Saved&) = delete;
    Saved& operator=(Saved&&) = default;
    T Value() const { return detail::Load(_key, _default); }
    void SetValue(const T& value) const { detail::Store(_key, value); }
    operator T() const { return Value(); }
    const Saved& operator=(const T& value) const {
        SetValue(value);
        return *this;
    }
    bool IsHasSaves() const { return engine::Preferences::Has(_key); }
    void Delete() const { engine::Preferences::Delete(_key); }
    const std::string& Key() const { return _key; }
    /// What it reads as while nothing is stored.
    void SetDefault(T fallback) { _default = std::move(fallback); }

  private:
    std::string _key;
    T _default;
};

using SavedIntWrapper = Saved<int>;
using SavedFloatWrapper = Saved<float>;
using SavedStringWrapper = Saved<std::string>;
using SavedBoolWrapper = Saved<bool>;

/// A record kept as JSON under one key. Unreadable text reads as the record's defaults.
template <class T>
class SavedRecord {
  public:
    explicit SavedRecord(std::string key) : _text(std::move(key)) {}
    T Value() const { return FromJson<T>(_text.Value()); }
    void SetValue(const T& value) const { _text.SetValue(ToJson(value)); }
    bool IsHasSaves() const { return _text.IsHasSaves(); }
    void Delete() const { _text.Delete(); }

  private:
    SavedStringWrapper _text;
};

}  // namespace frame
