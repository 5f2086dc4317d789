#pragma once

#include "engine/signal.h"

/// The game goes to the background and returns. On the way out OnPause comes first, then OnLatePause; on the
/// way back only OnUnPause. Quitting raises the two pause events as well, as a phone would.
namespace frame::AppEvents {

engine::Signal<>& OnPause();
engine::Signal<>& OnLatePause();
engine::Signal<>& OnUnPause();

}  // namespace frame::AppEvents
