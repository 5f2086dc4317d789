#pragma once

#include "engine/particles.h"

namespace book {

/// Slips of paper in all colours, flying as described.
engine::ParticleStyle Confetti(engine::ParticleStyle flight);
/// Falls from the upper edge of a canvas, softly and without end.
void RainConfetti(engine::Node& canvas);

}  // namespace book
