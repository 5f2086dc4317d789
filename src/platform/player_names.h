#pragma once

#include <string>
#include <vector>

namespace platform {

/// Names for made-up players: simulated rivals and the rows of a local leaderboard. They are the same 1,440
/// in every game; some come twice, as real names do.
const std::vector<std::string>& PlayerNames();

}  // namespace platform
