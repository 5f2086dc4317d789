#pragma once

#include <ctime>

#include "app/scenes.h"
#include "core/core_entry_point.h"
#include "engine/game_loop.h"
#include "engine/stage.h"
#include "frame/game_states.h"

/// The game with its board on the screen, in a window so small that filling it costs nothing.
class PlayedGame {
  public:
    PlayedGame()
        : _loop({.headless = true, .fast = true, .seed = 1, .width = 18, .height = 32, .silent = true}) {
        app::StartGame();
        WaitForBoard(120);
    }
    /// The frame's work in milliseconds, without other work of the machine.
    double Frame() {
        const double start = Worked();
        _loop.RunFrame();
        return Worked() - start;
    }
    /// The work of all frames until the condition holds.
    template <class Condition>
    double WorkUntil(Condition isThere) {
        double work = 0;
        while (!isThere()) work += Frame();
        return work + Frame();
    }
    void ReturnToBoard() {
        frame::GameStateMachine::Instance().Enter(frame::StateName::core);
        WaitForBoard(60);
    }

  private:
    void WaitForBoard(int framesMore) {
        WorkUntil([] { return engine::Stage::Scene().GetInChildren<board::Board>() != nullptr; });
        for (int i = 0; i < framesMore; ++i) Frame();
    }
    static double Worked() {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
    }
    engine::GameLoop _loop;
};
