#pragma once

#include "engine/signal.h"

/// Chooses how every canvas scales with the shape of the screen: wider than 9:16 keeps its height, anything
/// taller its width.
namespace frame::MatchCalculator {

void CalculateCanvasMatch();
/// 0: the width is kept; 1: the height.
float Match();
bool IsLandscape();
engine::Signal<>& MatchCalculated();

}  // namespace frame::MatchCalculator
