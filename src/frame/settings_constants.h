#pragma once

#include "frame/saved.h"

/// The player's switches. They are on until the player changes them.
namespace frame::SettingsConstants {

enum class SettingsType { Sounds, Music, Haptic };

inline SavedBoolWrapper Switch(SettingsType type, bool defaultValue = true) {
    static constexpr const char* keys[] = {"Sounds", "Music", "Haptic"};
    return SavedBoolWrapper(keys[size_t(type)], defaultValue);
}
inline bool IsOn(SettingsType type, bool defaultValue = true) {
    return Switch(type, defaultValue);
}
inline void Save(SettingsType type, bool value) {
    Switch(type) = value;
}

}  // namespace frame::SettingsConstants

namespace frame {
using SettingsConstants::SettingsType;
}
