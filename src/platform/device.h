#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/fields.h"

/// The phone that this desktop stands in for; platform.json can make it another one.
namespace platform::Device {

struct Description {
    int SdkInt = 34;  ///< The system's version.
    std::string Manufacturer = "Desktop";
    std::string Model = "Phone window";
    std::string Id = "local-device";
    std::string Language = "en";  ///< Of the system, as "de" or "pt-BR".
    RECORD(SdkInt, Manufacturer, Model, Id, Language)
};
Description Describe();

/// Seconds from UTC to the clock on the player's wall at that moment (seconds since 1970). The system's own
/// zone; tests set another.
extern std::function<int(int64_t utc)> UtcOffset;
/// What that clock shows now, in seconds since 1970 there.
int64_t LocalTime();

/// Keeps the system's edge gestures from taking touches; from version 29 on it has to be asked.
void ExcludeSystemGestures();

/// A desktop cannot tremble: the log tells that it would.
void PlayLightHaptic();

/// In the system's browser. Only http and https addresses; any other is refused.
bool OpenAddress(const std::string& url);

}  // namespace platform::Device
