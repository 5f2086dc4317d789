#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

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
/// The present time of that clock, in seconds since 1970 there.
int64_t LocalTime();

/// Keeps the system's edge gestures from taking touches. Needed from the system's version 29 on.
void ExcludeSystemGestures();

/// The short pulse that answers a touch.
void PlayLightHaptic();

/// Opens an http or https address in the system's browser; refuses any other.
bool OpenAddress(const std::string& url);

}  // namespace platform::Device

/// The phone's motor. A desktop cannot vibrate, so this only writes a line into the log.
namespace platform::Vibrator {

void Vibrate(int milliseconds);
/// Pauses and pulses in turn, in milliseconds, beginning with a pause. From the index `repeat` on they come
/// again and again; -1 plays them once.
void Vibrate(const std::vector<int>& pattern, int repeat);

}  // namespace platform::Vibrator
