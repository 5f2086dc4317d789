#pragma once

#include <string>

#include "content/catalogue/levels_configuration.h"

/// The copies of the main books in later loops. Loop 1 is the first repetition.
namespace content::LoopLevelsUtils {

std::string LoopId(const std::string& baseId, int loop);
/// The same packs, emitter and rewards under a new id and name.
LevelInfo BuildLoopInfo(const LevelInfo& base, int loop);

}  // namespace content::LoopLevelsUtils
