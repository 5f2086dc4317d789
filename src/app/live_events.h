#pragma once

namespace app {

/// Fills the table of all kinds of live events. A new kind is one more line.
void AddLiveEvents();

}  // namespace app
