#pragma once

#include "engine/node.h"

namespace book {

/// Turns above the picture of an event's book while it comes to life: rays, a wreath of stars and a cheer. It
/// goes by itself.
void ShowCoolFinishAnimationView(engine::Node& map, engine::Vec2 middle, float size);

}  // namespace book
