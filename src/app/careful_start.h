#pragma once

#include <string>

namespace app {

/// Leads out of every start that fails. What fails is tried again with the shipped settings; if that is no
/// help, the stored values that were being read are put aside, more of them each time. An error starts the
/// game again at once, a game that died or froze is found by its next start.
class CarefulStart {
  public:
    /// Before anything of the game is built.
    static void Begin();
    /// Closing the game is no failure, whatever it was doing.
    static void End();
    /// A scene can't be opened or loading can't go on: the game begins anew and comes up at the board.
    static void Fail(const std::string& error);
    /// The game has begun anew by itself, or without something that was stored: the player should hear of it.
    static bool HasNews();
};

}  // namespace app
