#include "ui/countdown.h"

#include <algorithm>
#include <utility>

namespace ui {

Countdown::Countdown(engine::Label& label, Format format)
    : _label(label), _format(std::move(format)), _timer(*this, 1) {
    _timer.OnTick.SubscribeForever([this] { Show(); });
    _timer.OnEnd.SubscribeForever([this] {
        _isSet = false;
        Show();
        if (auto ended = std::exchange(_ended, nullptr)) ended();
    });
}

void Countdown::Start(const frame::TimeSave& end, std::function<void()> ended) {
    _timer.Break();
    _end = end;
    _ended = std::move(ended);
    _isSet = true;
    if (IsRunning()) OnEnabled();
}

void Countdown::Stop() {
    _isSet = false;
    _ended = nullptr;
    _timer.Break();
}

void Countdown::OnEnabled() {
    // The timer refuses a start later than its end, and that end may already have passed.
    if (_isSet) _timer.Start(std::min(frame::TimeUtils::NowTime(), _end), _end);
}

void Countdown::Show() {
    if (_label) _label->SetText(_format(std::max(0.0f, _timer.CurrentTime())));
}

}  // namespace ui
