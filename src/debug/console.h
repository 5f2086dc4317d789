#pragma once

/// Shows the game's logged errors over everything else on the screen. Fingers pass through it.
namespace debug::Console {

void Toggle();
bool IsShown();

}  // namespace debug::Console
