#pragma once

#include "engine/node.h"

namespace frame {

/// Runs timers and routines that belong to no object on the screen. It is always active and survives scene
/// changes.
///
///     TimeSaveTimer _week{frame::Runner(), 1};
engine::Component& Runner();

}  // namespace frame
