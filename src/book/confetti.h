#pragma once

#include "engine/particles.h"

namespace book {

/// Slips of paper in all colours, one unit large; how they fly is up to whoever throws them.
engine::ParticleStyle Confetti();
/// Falls from the upper edge of a canvas, softly and without end.
void RainConfetti(engine::Node& canvas);

}  // namespace book
