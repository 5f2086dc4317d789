#pragma once

namespace app {

/// Opens the first scene after loading. That is the board or, for players of an experiment, the first book
/// until they have left it once through its buttons. The first start of all also opens that book.
void EnterGame();

}  // namespace app
