#include "frame/vibration_service.h"

#include "frame/settings_constants.h"
#include "platform/device.h"

namespace frame {

void VibrationService::StartVibration() {
    if (SettingsConstants::IsOn(SettingsType::Haptic)) platform::Device::PlayLightHaptic();
}

}  // namespace frame
