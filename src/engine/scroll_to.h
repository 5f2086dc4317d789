#pragma once

#include "engine/layout.h"
#include "engine/tween.h"

namespace engine {

/// Moves the content by itself until a finger touches it. `position` is normalized. A finger that holds the
/// content already keeps it.
TweenHandle ScrollTo(Scroll& scroll, float position, float seconds);

}  // namespace engine
