#pragma once

namespace app {

/// The first scene after loading: the board, or for players of an experiment the first book, until they have
/// left it through its buttons once. The very first time it also opens that book.
void EnterGame();

}  // namespace app
