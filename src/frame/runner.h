#pragma once

#include "engine/node.h"

namespace frame {

/// For timers and routines that belong to no object on the screen: it is always running and survives scene
/// changes.
///
///     TimeSaveTimer _week{frame::Runner(), 1};
engine::Component& Runner();

}  // namespace frame
