#pragma once

#include <string>

namespace core {

class BoardScene;

/// Shows all counters above a board, and lets the player tap them.
void ShowCurrencyBar();

/// Connects what all boards have in common: sounds, haptics, interstitials, the settings, and the end of the
/// loading cover, after which the banner appears.
void ConnectFeedback(BoardScene& scene, const std::string& mergePlacement);

}  // namespace core
