#pragma once

#include "live/event_kind.h"

namespace minigame {

/// The icon, card and widget of the fruit drop. They lead into the game and settle its pass at the end.
live::EventKind FallStickersEventKind();

}  // namespace minigame
