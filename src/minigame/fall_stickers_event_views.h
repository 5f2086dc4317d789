#pragma once

#include "live/events_system.h"

namespace minigame {

/// The fruit event's icon, card and widget, which lead into the game and settle its pass at the end.
live::EventKind FallStickersEventKind();

}  // namespace minigame
