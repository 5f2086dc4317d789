#pragma once

#include <chrono>
#include <ctime>

#include "engine/input.h"
#include "engine/physics.h"
#include "engine/routine.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/tween.h"

/// The processor time of all threads of this process, which a busy machine doesn't change.
inline double WorkedSeconds() {
    timespec worked{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &worked);
    return double(worked.tv_sec) + double(worked.tv_nsec) * 1e-9;
}

/// Runs a frame without the drawing. Returns its milliseconds.
inline double Update() {
    using namespace engine;
    const auto start = std::chrono::steady_clock::now();
    Time::Advance(1.0 / 60);
    Input::RunFrame();
    Physics::RunFrame(Time::Delta());
    Stage::RunFrame();
    Routines::StepFrame();
    Tweens::Step(Time::Delta(), Time::UnscaledDelta());
    Stage::RunLateFrame();
    const std::chrono::duration<double, std::milli> passed = std::chrono::steady_clock::now() - start;
    Stage::Sweep();
    return passed.count();
}
