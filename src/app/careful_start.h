#pragma once

#include <string>

namespace app {

/// Finds a way out of every failed start. A start fails by an error, or by a crash or a freeze, which the
/// next one notices. A game that the phone ends has not failed.
///
/// After the first failure one visit goes without what a server has set. If that doesn't help, the stored
/// values that were read last are put aside, more of them each time. They come back after the next good
/// start, joined with what the player won meanwhile. Only a value that breaks a start again stays aside.
class CarefulStart {
  public:
    /// Call it before any part of the game is built.
    static void Begin();
    /// The player closes the game: that is never a failure.
    static void End();
    /// A scene can't be opened or loading can't go on: the game begins anew and comes up at the board.
    static void Fail(const std::string& error);
    /// Whether the player should hear that something went wrong.
    static bool HasNews();
};

}  // namespace app
