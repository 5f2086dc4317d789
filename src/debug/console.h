#pragma once

/// The errors that the game logs, over everything else on the screen. Fingers pass through it.
namespace debug::Console {

void Toggle();
bool IsShown();

}  // namespace debug::Console
