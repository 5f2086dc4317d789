#include "platform/device.h"

#include "engine/game_loop.h"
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

bool Device::OpenAddress(const std::string& url) {
    if (!url.starts_with("https://") && !url.starts_with("http://")) {
        engine::log::Warning("Not a web address: {}", url);
        return false;
    }
    engine::log::Info("Opening {}", url);
    return engine::GameLoop::OpenInBrowser(url);
}

}  // namespace platform
