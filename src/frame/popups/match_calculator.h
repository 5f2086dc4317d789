#pragma once

#include "engine/signal.h"

/// Chooses how every canvas scales with the screen's shape. Canvases keep their height on screens wider than
/// 9:16, and their width on all others.
namespace frame::MatchCalculator {

void CalculateCanvasMatch();
/// 0: the width is kept; 1: the height.
float Match();
bool IsLandscape();
engine::Signal<>& MatchCalculated();

}  // namespace frame::MatchCalculator
