#include "engine/time.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>

#include "engine/absence.h"

namespace engine::Time {

namespace {

/// The most that a frame counts, alone and among frames that are all long. If it were more, a price could be
/// paid in the first frame that shows it.
constexpr double Hitch = 0.1, LongestFrame = 0.2;

struct Clock {
    double delta = 0, unscaledDelta = 0;
    double now = 0, realNow = 0, sinceStart = 0;
    bool isAway = false;
    float scale = 1;
    int64_t frame = 0;
    std::array<double, 4> lately{};  ///< What the last frames took. Some long ones in a row follow loading.
    int64_t shift = 0;
    bool manual = false;
    double deviceStart = 0;  // The device's clock at real time 0, while only Advance moves the clocks.
};
Clock clock;

double MachineClock() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

}  // namespace

float Delta() {
    return float(clock.delta);
}
float UnscaledDelta() {
    return float(clock.unscaledDelta);
}
double Now() {
    return clock.now;
}
double RealNow() {
    return clock.realNow;
}
double SinceStart() {
    return clock.sinceStart;
}
int64_t Frame() {
    return clock.frame;
}
float Scale() {
    return clock.scale;
}
void SetScale(float scale) {
    clock.scale = std::max(0.0f, scale);
}

int64_t DeviceClock() {
    double seconds = clock.manual ? clock.deviceStart + clock.sinceStart : MachineClock();
    return int64_t(std::floor(seconds)) + clock.shift;
}
void ShiftDeviceClock(int64_t seconds) {
    clock.shift += seconds;
}

void Advance(double realSeconds) {
    realSeconds = std::max(0.0, realSeconds);
    ++clock.frame;
    clock.unscaledDelta = realSeconds;
    clock.sinceStart += realSeconds;
    if (!clock.isAway) clock.realNow += realSeconds;
    clock.lately[size_t(clock.frame) % clock.lately.size()] = realSeconds;
    const double longest = std::clamp(std::ranges::min(clock.lately), Hitch, LongestFrame);
    clock.delta = clock.isAway ? 0 : std::min(realSeconds, longest) * clock.scale;
    clock.now += clock.delta;
}

void SetAway(bool isAway) {
    clock.isAway = isAway;
}

void Rest(double realSeconds) {
    if (!clock.manual) clock.sinceStart += std::max(0.0, realSeconds);
}

void SetManual(bool manual) {
    if (manual && !clock.manual) clock.deviceStart = MachineClock() - clock.sinceStart;
    clock.manual = manual;
}

void Reset() {
    clock = {};
}

}  // namespace engine::Time
