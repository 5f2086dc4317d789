#pragma once

#include <functional>

#include "engine/node.h"
#include "engine/routine.h"
#include "engine/signal.h"
#include "frame/time_save.h"

namespace frame {

/// A countdown that its owner drives with Tick. It ends inside the tick that reaches 0, never inside Start. A
/// listener may destroy it.
class CustomTimer : public engine::Object {
  public:
    explicit CustomTimer(float defaultTime = 0) : _time(defaultTime) {}

    engine::Signal<> OnStart, OnBreak, OnTick;
    std::function<void()> OnEnd;

    void Start(float time);
    /// Begins again with the full duration, without the start event.
    void Restart();
    void SetTime(float time) { _time = _timeTemp = time; }
    void Tick(float deltaTime);
    void Break();
    void SetPause(bool isPaused) { _isPause = isPaused; }

    bool TimerStarted() const { return _timerStarted; }
    bool IsPause() const { return _isPause; }
    float CurrentTime() const { return _timeTemp; }
    float MaxTime() const { return _time; }
    float TimePercent() const { return _time > 0 ? _timeTemp / _time : 0; }

  private:
    float _time = 0, _timeTemp = 0;
    bool _timerStarted = false, _isPause = false;
};

/// A countdown to a moment of the game's clock, which is checked once every period while the runner is
/// active. A timer that is started earlier begins with the runner. While paused nothing happens; an end that
/// has passed meanwhile is noticed at the first check afterwards. A listener may destroy the timer.
class TimeSaveTimer : public engine::Object {
  public:
    TimeSaveTimer(engine::Component& runner, float tickInSeconds)
        : _runner(runner), _tickInSeconds(tickInSeconds) {}
    ~TimeSaveTimer() override { _routine.Stop(); }

    /// OnTick comes once at the start, before OnStart, and then every period.
    engine::Signal<> OnStart, OnEnd, OnBreak, OnTick;

    void Start(const TimeSave& startTime, const TimeSave& endTime);
    void Start(const TimeSave& endTime);
    void Break();
    void SetPause(bool isPaused) { _isPause = isPaused; }

    bool TimerStarted() const { return _timerStarted; }
    bool IsPause() const { return _isPause; }
    /// Seconds left, below 0 after the end.
    float CurrentTime() const;
    float MaxTime() const { return float(_endTime.Date() - _startTime.Date()); }
    float TimePercent() const { return MaxTime() > 0 ? CurrentTime() / MaxTime() : 0; }

  private:
    static engine::Routine Watch(engine::Ref<TimeSaveTimer> timer, int run);
    engine::Ref<engine::Component> _runner;
    float _tickInSeconds;
    TimeSave _startTime, _endTime;
    engine::RoutineHandle _routine;
    int _run = 0;
    bool _timerStarted = false, _isPause = false;
};

}  // namespace frame
