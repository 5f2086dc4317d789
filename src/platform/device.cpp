/*
 * Plays the phone's part on a desktop: the description comes from the settings, while haptics and
 * gesture exclusion only write to the log. Local time is the device clock plus a replaceable
 * offset function, and web addresses go on to the real browser.
 */
#include "platform/device.h"

#include <fmt/ranges.h>

#include <ctime>

#include "engine/game_loop.h"
#include "engine/log.h"
#include "engine/time.h"
#include "platform/settings.h"

namespace platform {

Device::Description Device::Describe() {
    return Settings<Description>("Device");
}

// The offset is asked for one given moment, so daylight saving time counts: a zone two hours ahead
// gives 7200. A failed conversion counts as UTC.
std::function<int(int64_t)> Device::UtcOffset = [](int64_t utc) {
    const std::time_t time = utc;
    std::tm local{};
    return localtime_r(&time, &local) ? int(local.tm_gmtoff) : 0;
};

int64_t Device::LocalTime() {
    const int64_t utc = engine::Time::DeviceClock();
    return utc + UtcOffset(utc);
}

void Device::ExcludeSystemGestures() {
    constexpr int MinimumSdkForExclusion = 29;
    if (Describe().SdkInt >= MinimumSdkForExclusion)
        engine::log::Info("System gestures excluded on the whole screen (local)");
}

void Device::PlayLightHaptic() {
    constexpr int LightPulse = 20;
    Vibrator::Vibrate(LightPulse);
}

void Vibrator::Vibrate(int milliseconds) {
    engine::log::Info("Vibration of {} ms (local)", milliseconds);
}

void Vibrator::Vibrate(const std::vector<int>& pattern, int repeat) {
    engine::log::Info("Vibration of {} ms, again from {} (local)", fmt::join(pattern, ", "), repeat);
}

bool Device::OpenAddress(const std::string& url) {
    // The check comes before the browser is involved, so a "mailto:" address, for example, only
    // leaves a warning and returns false.
    if (!url.starts_with("https://") && !url.starts_with("http://")) {
        engine::log::Warning("Not a web address: {}", url);
        return false;
    }
    engine::log::Info("Opening {}", url);
    return engine::GameLoop::OpenInBrowser(url);
}

}  // namespace platform
