#pragma once

#include "engine/routine.h"

namespace frame {

/// Waits until everything that changed in this frame has reached the disk. Report a purchase to the store and
/// other services only after that: a game that is killed earlier grants the purchase again, so it must not
/// have been counted yet.
engine::Routine UntilStored();

}  // namespace frame
