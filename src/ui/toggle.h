#pragma once

#include "ui/widgets.h"

namespace ui {

/// A switch whose knob slides from side to side. A tap turns it over.
///
///     AddToggle(row, Place::At({1, 0.5f}, {-20, 0}, {110, 60}), isOn).Switched.SubscribeForever(SetSounds);
class Toggle : public engine::Component {
  public:
    bool IsOn() const { return _isOn; }
    void Set(bool value);
    /// Only taps raise it.
    engine::Signal<bool> Switched;

  private:
    friend Toggle& AddToggle(Node&, const Placement&, bool);
    void Show(float duration);
    bool _isOn = false;
    engine::Ref<Node> _slider;
    engine::Ref<engine::Panel> _background;
};
Toggle& AddToggle(Node& parent, const Placement& placement, bool isOn);

}  // namespace ui
