#pragma once

#include <string>

#include "engine/routine.h"
#include "engine/signal.h"

namespace frame {

/// A scene could not be opened; nothing but a new start leads on from there.
engine::Signal<const std::string&>& SceneFailed();

/// Runs what opens a scene. Otherwise an error in it would leave the player at the loading screen.
engine::Routine OpenScene(engine::Routine opening);

}  // namespace frame
