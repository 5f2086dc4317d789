#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/log.h"
#include "engine/node.h"
#include "engine/routine.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/tween.h"

/// An empty stage, and frames as the game's loop runs them, without window and drawing.
class World : public testing::Test {
  protected:
    World() {
        engine::Time::Reset();
        engine::Time::SetManual(true);
        engine::Stage::Open();
    }
    ~World() override {
        engine::Stage::Close();
        engine::Routines::Reset();
        engine::Tweens::Reset();
        engine::Time::Reset();
        EXPECT_TRUE(_expectsErrors || engine::log::ErrorCount() == _errors);
    }

    void Frame(double seconds = 0.0625) {
        engine::Time::Advance(seconds);
        engine::Stage::ApplyLoads();
        engine::Stage::RunFrame();
        engine::Routines::StepFrame();
        engine::Tweens::Step(engine::Time::Delta(), engine::Time::UnscaledDelta());
        engine::Stage::RunLateFrame();
        engine::Routines::StepEndOfFrame();
        engine::Stage::Sweep();
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame();
    }
    /// Errors logged since the start of the test, which from now on may have some.
    int Errors() {
        _expectsErrors = true;
        return engine::log::ErrorCount() - _errors;
    }

    engine::Node& Scene() { return engine::Stage::Scene(); }
    /// What happened, in order.
    std::vector<std::string> story;

  private:
    int _errors = engine::log::ErrorCount();
    bool _expectsErrors = false;
};
