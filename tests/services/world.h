#pragma once

#include "config/player_attributes.h"
#include "engine/preferences.h"
#include "engine/routine.h"
#include "engine/time.h"
#include "frame/all_services.h"
#include "frame/time_utils.h"
#include "platform/reachability.h"

namespace test {

/// An empty store, a clock that stands still until told otherwise, and no services; all gone again
/// afterwards.
class World {
  public:
    World() { Reset(), engine::Time::SetManual(true); }
    ~World() {
        frame::AllServices::Container().Clear();
        Reset();
    }
    /// Lets the time pass in frames.
    static void Pass(double seconds = 0) {
        do {
            double step = std::min(seconds, 0.1);
            engine::Time::Advance(step);
            engine::Routines::StepFrame();
            seconds -= step;
        } while (seconds > 1e-6);
    }

  private:
    static void Reset() {
        engine::Routines::Reset();
        engine::Preferences::DeleteAll();
        engine::Time::Reset();
        frame::TimeUtils::Reset();
        config::GameAttributeValues::Reset();
        platform::SetNetworkReachability(platform::Reachability::ReachableViaLocalNetwork);
    }
};

}  // namespace test
