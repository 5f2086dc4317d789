#include "platform/device.h"

#include "engine/log.h"
#include "platform/settings.h"

namespace platform {

Device::Description Device::Describe() {
    return Settings<Description>("Device");
}

void Device::ExcludeSystemGestures() {
    constexpr int MinimumSdkForExclusion = 29;
    if (Describe().SdkInt >= MinimumSdkForExclusion)
        engine::log::Info("System gestures excluded on the whole screen (local)");
}

void Device::PlayLightHaptic() {
    engine::log::Info("Haptic pulse (local)");
}

}  // namespace platform
