#pragma once

#include <functional>

#include "engine/log.h"
#include "engine/node.h"

namespace frame {

/// Runs at most one routine on a component: while one runs, no second is begun. An exception ends the routine
/// and is logged.
class SafeRoutineRunner {
  public:
    explicit SafeRoutineRunner(engine::Component& runner) : _runner(runner) {}

    void Run(const std::function<engine::Routine()>& routineFactory) {
        if (IsRunning() || !_runner) return;
        engine::log::Guard("routine factory", [&] { _routine = _runner->Run(routineFactory()); });
    }
    void Stop() { _routine.Stop(); }
    bool IsRunning() const { return _routine.IsRunning(); }

  private:
    engine::Ref<engine::Component> _runner;
    engine::RoutineHandle _routine;
};

}  // namespace frame
