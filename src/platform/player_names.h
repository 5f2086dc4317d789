#pragma once

#include <string>
#include <vector>

namespace platform {

/// Names as players choose them, for those who don't exist: simulated rivals, rows of a local leaderboard.
/// The same 1,440 in every game; some stand there twice, as they do among players.
const std::vector<std::string>& PlayerNames();

}  // namespace platform
