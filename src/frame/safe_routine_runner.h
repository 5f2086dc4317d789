#pragma once

#include <functional>

#include "engine/log.h"
#include "engine/node.h"

namespace frame {

/// Runs at most one routine: while one runs, no second is begun. It runs on a component, or beside all scenes
/// when none is given. An exception ends the routine and is logged; the end of its runner ends it, too.
///
///     _sending.Run([this] { return Send(); });
class SafeRoutineRunner {
  public:
    SafeRoutineRunner() = default;
    explicit SafeRoutineRunner(engine::Component& runner) : _runner(runner), _isGlobal(false) {}
    SafeRoutineRunner(const SafeRoutineRunner&) = delete;
    ~SafeRoutineRunner() { Stop(); }

    void Run(const std::function<engine::Routine()>& routineFactory) {
        if (IsRunning() || (!_isGlobal && !_runner)) return;
        _isStarting = true;
        _routine = {};
        _hasFactoryFailed = !engine::log::Guard("routine factory", [&] {
            _routine = _isGlobal ? engine::RunGlobal(routineFactory()) : _runner->Run(routineFactory());
        });
        _isStarting = false;
    }
    void Stop() { _routine.Stop(); }
    bool IsRunning() const { return _isStarting || _routine.IsRunning(); }
    /// Whether the last routine, or its factory, has thrown. The next routine begins without an error.
    bool HadError() const { return !_isStarting && (_hasFactoryFailed || _routine.HadError()); }

  private:
    engine::Ref<engine::Component> _runner;
    bool _isGlobal = true, _isStarting = false, _hasFactoryFailed = false;
    engine::RoutineHandle _routine;
};

}  // namespace frame
