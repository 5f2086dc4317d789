#pragma once

#include "engine/particles.h"

/// What all reward shows are made of.
namespace economy {

/// The same picture die-cut, with its white rim, where there is one.
engine::Sprite AsSticker(engine::Sprite sprite);

/// Slips of paper in all colours, flying as described.
engine::ParticleStyle Confetti(engine::ParticleStyle flight);
/// Thrown, and fluttering down; the speed is that of the fastest.
engine::ParticleStyle Confetti(float speed);
/// Little stars that shoot out of a point and fade.
engine::ParticleStyle Sparkles(float speed, float size);

}  // namespace economy
