/*
 * Times a press between the touch signals and the frame updates: Down starts the count from zero,
 * while Up, Exited and disabling cancel it.
 */
#include "ui/long_press_button.h"

#include "engine/input.h"
#include "engine/time.h"

namespace ui {

void LongPressButton::OnCreated() {
    auto* touch = GetNode().Get<engine::Touch>();
    if (!touch) touch = &GetNode().Add<engine::Touch>();
    Keep(touch->Down.Subscribe([this](const engine::Pointer&) {
        _timePressed = 0;
        _isPointerDown = true;
    }));
    Keep(touch->Up.Subscribe([this](const engine::Pointer&) { Reset(); }));
    Keep(touch->Exited.Subscribe([this] { Reset(); }));
}

void LongPressButton::OnFrame() {
    if (!_isPointerDown) return;
    _timePressed += engine::Time::Delta();
    if (_timePressed < _holdTime) return;
    // Resetting first means that a finger still resting there needs a new Down to raise the signal
    // again.
    Reset();
    LongPressClicked.Raise();
}

}  // namespace ui
