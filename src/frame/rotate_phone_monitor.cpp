#include "frame/rotate_phone_monitor.h"

#include <utility>

#include "engine/view.h"
#include "frame/popups/match_calculator.h"

namespace frame {

RotatePhoneMonitor::RotatePhoneMonitor(engine::Component& routineRunner)
    : _routineRunner(&routineRunner),
      _lastResolution(engine::View::World().Size()),
      _isRotatePhoneLogicEnabled(_lastResolution.x / _lastResolution.y > 0.5625f) {}

void RotatePhoneMonitor::Tick() {
    if (!_isRotatePhoneLogicEnabled) return;
    engine::Vec2 resolution = engine::View::World().Size();
    if (resolution == std::exchange(_lastResolution, resolution)) return;
    MatchCalculator::CalculateCanvasMatch();
    _before.Raise();
    _confirmation.Stop();
    _confirmation = _routineRunner->Run(Confirm());
}

engine::Routine RotatePhoneMonitor::Confirm() {
    co_await engine::RealSeconds(DELAY_BEFORE_CONFIRM);
    co_await engine::EndOfFrame();
    _changed.Raise();
}

void RotatePhoneMonitorObjectStateChanger::OnCreated() {
    auto* monitor = AllServices::Container().Single<IRotatePhoneMonitor>();
    if (!monitor) return;
    Keep(monitor->BeforeOrientationChanged().Subscribe([this] {
        if (_target) _target->SetActive(false);
    }));
    Keep(monitor->OrientationChanged().Subscribe([this] {
        if (_target) _target->SetActive(true);
    }));
}

}  // namespace frame
