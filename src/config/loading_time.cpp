#include "config/loading_time.h"

#include <algorithm>

#include "engine/time.h"

namespace config {

void LoadingTime::Begin() {
    _deadline = engine::Time::RealNow() + Most;
}

void LoadingTime::End() {
    _deadline = 0;
}

bool LoadingTime::IsOver() {
    return _deadline > 0 && engine::Time::RealNow() >= _deadline;
}

float LoadingTime::AtMost(float seconds) {
    // 0 would mean that there is no limit.
    constexpr double Least = 0.001;
    if (_deadline == 0) return seconds;
    return float(std::clamp(_deadline - engine::Time::RealNow(), Least, std::max(double(seconds), Least)));
}

}  // namespace config
