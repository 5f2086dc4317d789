#pragma once

#include "engine/preferences.h"
#include "engine/world.h"
#include "frame/all_services.h"
#include "frame/time_utils.h"

namespace frame {

/// A game with nothing stored and a clock that only the test moves.
class ClockTest : public World {
  protected:
    ClockTest() {
        engine::Preferences::Close();
        StartAt({2025, 3, 7, 12, 0, 0});
    }
    ~ClockTest() override {
        AllServices::Container().Clear();
        TimeUtils::Reset();
    }
    /// Sets the clock as if the game were started at that moment.
    static void StartAt(const TimeSave& time) {
        engine::Time::ShiftDeviceClock(int64_t(time.Date()) - engine::Time::DeviceClock());
        TimeUtils::Reset();
        TimeUtils::Now();
    }
    static void Pass(double seconds) { engine::Time::Advance(seconds); }
};

}  // namespace frame
