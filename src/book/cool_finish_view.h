#pragma once

#include "engine/node.h"

namespace book {

/// Shows turning rays, a wreath of stars and a cheer above the picture of an event's finished book. The view
/// removes itself.
void ShowCoolFinishAnimationView(engine::Node& map, engine::Vec2 middle, float size);

}  // namespace book
