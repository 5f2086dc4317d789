#pragma once

#include <string>

namespace app {

/// Finds a way out of every failed start. The next start first tries the shipped settings. If that doesn't
/// help, it puts aside the stored values that were read last, more of them each time. After an error the game
/// starts again at once. A game that has died or frozen is noticed by its next start.
class CarefulStart {
  public:
    /// Call it before any part of the game is built.
    static void Begin();
    /// The player closes the game: that is never a failure.
    static void End();
    /// A scene can't be opened or loading can't go on: the game begins anew and comes up at the board.
    static void Fail(const std::string& error);
    /// Whether the player should hear that the game has begun anew by itself, or without some stored values.
    static bool HasNews();
};

}  // namespace app
