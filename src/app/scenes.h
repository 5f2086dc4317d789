#pragma once

namespace app {

/// Defines the game's scenes and pop-ups and loads the first scene. Needs an open GameLoop.
void StartGame();

}  // namespace app
