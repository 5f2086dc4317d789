#pragma once

#include "engine/routine.h"

namespace frame {

/// Ends when everything that changed in this frame has reached the disk. Tell the store and other services of
/// a purchase only after that: a game that is killed earlier grants the purchase again, so they must not have
/// counted it.
engine::Routine UntilStored();

}  // namespace frame
