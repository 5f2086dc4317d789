#pragma once

#include <string>

namespace core {

class BoardScene;

/// The counters over every board, all of them there and answering.
void ShowCurrencyBar();
void HideLoading();

/// What every board answers alike: sounds, haptics, interstitials, the settings, and the lifting of the
/// loading cover with the banner below.
void ConnectFeedback(BoardScene& scene, const std::string& mergePlacement);

}  // namespace core
