#pragma once

#include "engine/routine.h"

namespace frame {

/// Ends when everything that changed in this frame has reached the disk. Others than this device are told of
/// a purchase only then: a game that is killed earlier grants it again, and must not find it counted already.
engine::Routine UntilStored();

}  // namespace frame
