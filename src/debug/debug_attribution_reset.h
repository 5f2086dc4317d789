#pragma once

#include <string>

/// Lets a tester begin as a new player who came through a chosen campaign.
namespace debug::DebugAttributionReset {

/// Forgets everything and starts the game anew.
void RequestCleanLaunch(const std::string& campaign, const std::string& network);
/// Call it at every start, before the first scene.
void ApplyPendingReset();

}  // namespace debug::DebugAttributionReset
