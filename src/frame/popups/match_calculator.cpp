#include "frame/popups/match_calculator.h"

#include "engine/log.h"
#include "engine/view.h"

namespace frame::MatchCalculator {

namespace {
float match = 0;
}

void CalculateCanvasMatch() {
    float ratio = float(engine::View::PixelWidth()) / float(engine::View::PixelHeight());
    match = ratio > 0.5625f ? 1 : 0;
    engine::View::SetCanvasMatch(match);
    MatchCalculated().Raise();
    engine::log::Info("Match Calculated: {}", match);
}

float Match() { return match; }

bool IsLandscape() { return engine::View::PixelWidth() > engine::View::PixelHeight(); }

engine::Signal<>& MatchCalculated() {
    static engine::Signal<> event;
    return event;
}

}  // namespace frame::MatchCalculator
