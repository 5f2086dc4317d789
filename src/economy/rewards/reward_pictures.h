#pragma once

#include "engine/particles.h"

/// Pictures and particles for all presentations of rewards.
namespace economy {

/// The same picture as a sticker with a white rim, if there is one.
engine::Sprite AsSticker(engine::Sprite sprite);

/// Slips of paper in all colours, flying as described.
engine::ParticleStyle Confetti(engine::ParticleStyle flight);
/// Confetti that is thrown up and flutters down. `speed` is that of the fastest slip.
engine::ParticleStyle Confetti(float speed);
/// Little stars that shoot out of a point and fade.
engine::ParticleStyle Sparkles(float speed, float size);

}  // namespace economy
