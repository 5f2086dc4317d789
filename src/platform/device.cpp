#include "platform/device.h"

#include "engine/log.h"
#include "platform/settings.h"

namespace platform {

Device::Description Device::Describe() {
    return Settings<Description>("Device");
}

void Device::PlayLightHaptic() {
    engine::log::Info("Haptic pulse (local)");
}

}  // namespace platform
