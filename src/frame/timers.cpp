#include "frame/timers.h"

#include "frame/time_utils.h"

namespace frame {

void CustomTimer::Start(float time) {
    SetTime(time);
    _timerStarted = true;
    OnStart.Raise();
}

void CustomTimer::Restart() {
    _timeTemp = _time;
    _timerStarted = true;
}

void CustomTimer::Tick(float deltaTime) {
    if (!_timerStarted || _isPause) return;
    _timeTemp -= deltaTime;
    OnTick.Raise();
    // A listener may have broken it off or given it new time.
    if (!_timerStarted || _timeTemp > 0) return;
    _timerStarted = false;
    if (auto ended = OnEnd) ended();
}

void CustomTimer::Break() {
    _timerStarted = false;
    OnBreak.Raise();
}

void TimeSaveTimer::Start(const TimeSave& startTime, const TimeSave& endTime) {
    _startTime = startTime;
    _endTime = endTime;
    if (endTime < startTime) return engine::log::Error("ERROR TIME SAVE TIMER");
    _timerStarted = true;
    _routine.Stop();
    int run = ++_run;
    auto routine = _runner->Run(Watch(run));
    // The first tick runs inside that call and may have broken the timer off or started it anew.
    if (run != _run) return;
    _routine = routine;
    OnStart.Raise();
}

void TimeSaveTimer::Start(const TimeSave& endTime) {
    Start(TimeUtils::NowTime(), endTime);
}

engine::Routine TimeSaveTimer::Watch(int run) {
    OnTick.Raise();
    while (run == _run) {
        co_await engine::Seconds(_tickInSeconds);
        if (_isPause) continue;
        OnTick.Raise();
        if (run != _run) break;
        if (TimeUtils::NowTime() < _endTime) continue;
        _timerStarted = false;
        OnEnd.Raise();
        break;
    }
}

void TimeSaveTimer::Break() {
    ++_run;
    _routine.Stop();
    _timerStarted = false;
    OnBreak.Raise();
}

float TimeSaveTimer::CurrentTime() const {
    return float(_endTime.Date() - TimeUtils::NowTime().Date());
}

}  // namespace frame
