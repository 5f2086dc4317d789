#pragma once

namespace app {

/// The table of all kinds of live events: a new one is a line there.
void AddLiveEvents();

}  // namespace app
