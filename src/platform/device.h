#pragma once

#include <string>

#include "engine/fields.h"

/// The phone that this desktop stands in for; platform.json can make it another one.
namespace platform::Device {

struct Description {
    int SdkInt = 34;  ///< The system's version.
    std::string Manufacturer = "Desktop";
    std::string Model = "Phone window";
    RECORD(SdkInt, Manufacturer, Model)
};
Description Describe();

/// Keeps the system's edge gestures from taking touches; from version 29 on it has to be asked.
void ExcludeSystemGestures();

/// A desktop cannot tremble: the log tells that it would.
void PlayLightHaptic();

/// In the system's browser. Only http and https addresses; any other is refused.
bool OpenAddress(const std::string& url);

}  // namespace platform::Device
