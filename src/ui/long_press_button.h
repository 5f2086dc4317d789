#pragma once

#include "engine/node.h"
#include "engine/signal.h"

namespace ui {

/// Raises its signal once when a finger has rested on its node for the hold time.
class LongPressButton : public engine::Component {
  public:
    explicit LongPressButton(float holdTime = 2) : _holdTime(holdTime) {}
    engine::Signal<> LongPressClicked;
    void Reset() { _isPointerDown = false; }

  protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override { Reset(); }

  private:
    float _holdTime, _timePressed = 0;
    bool _isPointerDown = false;
};

}  // namespace ui
