#include "events/race/race_window_parts.h"

#include <algorithm>

#include "frame/rotate_phone_monitor.h"

namespace events {

using namespace engine;

MovableButton::MovableButton(ui::ScaleButton& okButton, Vec2 start, float duration)
    : _startPoint(okButton.GetNode().AnchoredPosition() + start),
      _endPoint(okButton.GetNode().AnchoredPosition()),
      _duration(duration) {
    Keep(okButton.Clicked.Subscribe([this] { OnOk.Raise(); }));
}

void MovableButton::OnEnabled() {
    _move.Kill();
    GetNode().SetAnchoredPosition(_startPoint);
    _move = AnchoredMoveTo(GetNode(), _endPoint, _duration).SetEase(EaseKind::OutBack).Play();
}

void MovableButton::OnDisabled() {
    _move.Kill();
    GetNode().SetAnchoredPosition(_startPoint);
}

void MaxWidth::OnEnabled() {
    if (auto* monitor = frame::AllServices::Container().Single<frame::IRotatePhoneMonitor>())
        _turned = monitor->OrientationChanged().Subscribe([this] { Apply(); });
    Apply();
}

void MaxWidth::Apply() {
    GetNode().SetSize({std::min(GetNode().Parent()->Rect().Size().x, _max), GetNode().Size().y});
}

}  // namespace events
