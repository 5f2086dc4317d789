#pragma once

#include <functional>

namespace minigame {

class FallStickersEventWrapper;

/// Explains the game in the theme's own way, but to each player only once over all events. The callback is
/// called afterwards, or at once when there is nothing to explain.
void ShowHowToPlay(const FallStickersEventWrapper& event, std::function<void()> callback);
/// Defines the pop-ups that explain the game, one for each theme. A skin names the one it uses.
void DefineFallInfoPopUps();

}  // namespace minigame
