#pragma once

#include <string>

#include "engine/routine.h"
#include "engine/signal.h"

namespace frame {

/// Raised when a scene could not be opened: only a new start of the game helps then.
engine::Signal<const std::string&>& SceneFailed();

/// Runs a routine that opens a scene. An error in it raises SceneFailed instead of leaving the player at the
/// loading screen.
engine::Routine OpenScene(engine::Routine opening);

}  // namespace frame
