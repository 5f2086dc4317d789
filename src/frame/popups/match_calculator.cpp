#include "frame/popups/match_calculator.h"

#include "engine/log.h"
#include "engine/view.h"

namespace frame::MatchCalculator {

namespace {
float match = 0;
}

void CalculateCanvasMatch() {
    engine::Vec2 screen = engine::View::World().Size();
    match = screen.x / screen.y > 0.5625f ? 1 : 0;
    engine::View::SetCanvasMatch(match);
    MatchCalculated().Raise();
    engine::log::Info("Match Calculated: {}", match);
}

float Match() {
    return match;
}

bool IsLandscape() {
    engine::Vec2 screen = engine::View::World().Size();
    return screen.x > screen.y;
}

engine::Signal<>& MatchCalculated() {
    static engine::Signal<> event;
    return event;
}

}  // namespace frame::MatchCalculator
