/*
 * Runs two countdowns: one subtracts the time its owner passes in, the other compares the game's
 * clock with an end date from a routine. Both raise events whose listeners may stop, restart or
 * destroy the timer, so after an event each checks that it still exists and still runs before it
 * goes on.
 */
#include "frame/timers.h"

#include "frame/time_utils.h"

namespace frame {

void CustomTimer::Start(float time) {
    SetTime(time);
    _timerStarted = true;
    OnStart.Raise();
}

// A pause stays in force, so a paused timer waits at its full duration.
void CustomTimer::Restart() {
    _timeTemp = _time;
    _timerStarted = true;
}

void CustomTimer::Tick(float deltaTime) {
    if (!_timerStarted || _isPause) return;
    _timeTemp -= deltaTime;
    const engine::Ref<CustomTimer> self(this);
    OnTick.Raise();
    // A listener may have stopped, prolonged or destroyed the timer.
    if (!self || !_timerStarted || _timeTemp > 0) return;
    // Cleared before the end is reported, so that the handler can start the timer again.
    _timerStarted = false;
    // Called through a copy, because the handler may replace OnEnd or destroy the timer that holds
    // it.
    if (auto ended = OnEnd) ended();
}

void CustomTimer::Break() {
    _timerStarted = false;
    OnBreak.Raise();
}

void TimeSaveTimer::Start(const TimeSave& startTime, const TimeSave& endTime) {
    _startTime = startTime;
    _endTime = endTime;
    // An end equal to the start is accepted and noticed after the first period.
    if (endTime < startTime) return engine::log::Error("ERROR TIME SAVE TIMER");
    _timerStarted = true;
    _routine.Stop();
    // A new number makes every earlier Watch see itself as over, even one that is just raising an
    // event.
    int run = ++_run;
    const engine::Ref<TimeSaveTimer> self(this);
    auto routine = _runner->RunWhenEnabled(Watch(self, run));
    // The first tick runs inside that call and may have stopped, restarted or destroyed the timer.
    if (!self || run != _run) return;
    // Kept only while this run is the current one; otherwise it would replace the handle of a
    // newer run.
    _routine = routine;
    OnStart.Raise();
}

void TimeSaveTimer::Start(const TimeSave& endTime) {
    Start(TimeUtils::NowTime(), endTime);
}

engine::Routine TimeSaveTimer::Watch(engine::Ref<TimeSaveTimer> timer, int run) {
    // Tests the reference first, since the timer may be gone after any wait or event.
    auto isOver = [&] { return !timer || timer->_run != run; };
    timer->OnTick.Raise();
    while (!isOver()) {
        co_await engine::Seconds(timer->_tickInSeconds);
        if (isOver()) break;
        if (timer->_isPause) continue;
        timer->OnTick.Raise();
        if (isOver()) break;
        if (TimeUtils::NowTime() < timer->_endTime) continue;
        timer->_timerStarted = false;
        timer->OnEnd.Raise();
        break;
    }
}

void TimeSaveTimer::Break() {
    // Stops a Watch whose own listener called Break, and tells a Start still in its first tick not
    // to go on.
    ++_run;
    _routine.Stop();
    _timerStarted = false;
    OnBreak.Raise();
}

float TimeSaveTimer::CurrentTime() const {
    // NowTime drops the fraction, so the result moves in whole seconds.
    return float(_endTime.Date() - TimeUtils::NowTime().Date());
}

}  // namespace frame
