#pragma once

#include <functional>

namespace minigame {

class FallStickersEventWrapper;

/// Explains the game in the theme's own way, once for every player over all its events; then, or else at
/// once, the callback comes.
void ShowHowToPlay(const FallStickersEventWrapper& event, std::function<void()> callback);
/// Makes the pop-ups that explain the game known, one for each theme; a skin names its own.
void DefineFallInfoPopUps();

}  // namespace minigame
