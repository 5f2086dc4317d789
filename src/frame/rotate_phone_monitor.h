#pragma once

#include "engine/node.h"
#include "frame/all_services.h"

namespace frame {

/// Follows the rotation of devices that are wider than a phone at the start. Phones never rotate.
class IRotatePhoneMonitor : public IService {
  public:
    /// Raised in every frame that brings a new screen size, after the canvas has been scaled anew.
    virtual engine::Signal<>& BeforeOrientationChanged() = 0;
    /// Raised once, when the size has settled.
    virtual engine::Signal<>& OrientationChanged() = 0;
    virtual bool IsTablet() const = 0;
};

class RotatePhoneMonitor : public IRotatePhoneMonitor, public ITick {
  public:
    static constexpr float DELAY_BEFORE_CONFIRM = 0.2f;

    /// The confirmation waits on the given component.
    explicit RotatePhoneMonitor(engine::Component& routineRunner);
    engine::Signal<>& BeforeOrientationChanged() override { return _before; }
    engine::Signal<>& OrientationChanged() override { return _changed; }
    bool IsTablet() const override { return _isRotatePhoneLogicEnabled; }
    void Tick() override;

  private:
    engine::Routine Confirm();
    engine::Signal<> _before, _changed;
    engine::Ref<engine::Component> _routineRunner;
    engine::RoutineHandle _confirmation;
    engine::Vec2 _lastResolution;
    bool _isRotatePhoneLogicEnabled;
};

/// Hides its target while a rotation is under way.
class RotatePhoneMonitorObjectStateChanger : public engine::Component {
  public:
    explicit RotatePhoneMonitorObjectStateChanger(engine::Ref<engine::Node> target)
        : _target(std::move(target)) {}

  protected:
    void OnCreated() override;

  private:
    engine::Ref<engine::Node> _target;
};

}  // namespace frame
