#include "frame/rotate_phone_monitor.h"

#include "engine/view.h"
#include "frame/popups/match_calculator.h"

namespace frame {

RotatePhoneMonitor::RotatePhoneMonitor(engine::Component& routineRunner)
    : _routineRunner(&routineRunner),
      _width(engine::View::PixelWidth()),
      _height(engine::View::PixelHeight()),
      _isRotatePhoneLogicEnabled(float(_width) / float(_height) > 0.5625f) {}

void RotatePhoneMonitor::Tick() {
    if (!_isRotatePhoneLogicEnabled) return;
    int width = engine::View::PixelWidth(), height = engine::View::PixelHeight();
    if (width == _width && height == _height) return;
    _width = width;
    _height = height;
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
