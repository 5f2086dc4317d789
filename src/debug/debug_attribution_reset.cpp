/*
 * Gives a clean start in two launches: the first saves the campaign, the network and a flag and
 * restarts, the second sees the flag, wipes the preferences and applies the pair anew.
 */
#include "debug/debug_attribution_reset.h"

#include "config/attribution.h"
#include "debug/debug_controls.h"
#include "engine/preferences.h"
#include "frame/saved.h"

namespace debug::DebugAttributionReset {

namespace {
const frame::SavedBoolWrapper ResetOnNextLaunch("qa_reset_on_next_launch");
}

void RequestCleanLaunch(const std::string& campaign, const std::string& network) {
    config::AttributionOverrideRepository().Set(campaign, network);
    ResetOnNextLaunch = true;
    // The request must be written out before the restart.
    engine::Preferences::Flush();
    DebugLinks::RestartGame();
}

void ApplyPendingReset() {
    if (!ResetOnNextLaunch) return;
    const config::AttributionOverrideRepository attribution;
    // Copied out first, because DeleteAll clears the preferences before Set writes the pair back.
    const std::string campaign = attribution.Campaign(), network = attribution.Network();
    engine::Preferences::DeleteAll();
    attribution.Set(campaign, network);
    attribution.TryApply();
    engine::Preferences::Flush();
}

}  // namespace debug::DebugAttributionReset
