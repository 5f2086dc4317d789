#pragma once

#include <string>

namespace core {

class BoardScene;

/// Shows all counters above a board, and lets the player tap them.
void ShowCurrencyBar();
void HideLoading();

/// What every board answers alike: sounds, haptics, interstitials, the settings, and the lifting of the
/// loading cover with the banner below.
void ConnectFeedback(BoardScene& scene, const std::string& mergePlacement);

}  // namespace core
