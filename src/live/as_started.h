#pragma once

#include <optional>
#include <string>
#include <vector>

#include "config/remote_settings.h"
#include "config/shipped_only.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "frame/saved.h"
#include "live/event_wrapper.h"

namespace live {

/// What the player has begun stays as it was begun, and new settings hold for the next time. Ask for its
/// settings here at each load, and once more when something else begins. Until it has begun these are the
/// present ones; from then on they are those of that moment, which are stored under the key.
template <class T>
T AsBegun(const std::string& key, bool hasBegun, const T& present) {
    const frame::SavedStringWrapper stored(key);
    if (hasBegun) {
        if (auto begun = frame::TryFromJson<T>(stored.Value())) return std::move(*begun);
        // Shipped settings only stand in for others.
        if (config::UseShippedOnly) return present;
    }
    stored = frame::ToJson(present);
    return present;
}

/// What the settings had for a run when it started; until then, what they have now.
template <class T>
T AsStarted(const std::string& runId, const std::string& what, const T& present) {
    return AsBegun("unique_event_" + what + "_" + runId, UniqueEventWrapperRepository(runId).IsStarted,
                   present);
}

/// The same for something that sells this product. If the store has it no longer, the present one is sold in
/// its place.
template <class T>
T AsStarted(const std::string& runId, const std::string& what, const T& present, std::string T::*productId) {
    T started = AsStarted(runId, what, present);
    const auto products = config::GetConfig<economy::IAPProductsConfig>();
    if (!products->Find(started.*productId)) started.*productId = present.*productId;
    return started;
}

/// Finds a payment for what such a run sells, or sold when it started. See IAPService::TakeUnfinished.
template <class T>
std::optional<economy::Payouts> TakeUnfinished(const std::string& runId, const std::string& what,
                                               const T& present, std::string T::*productId) {
    auto& iap = frame::Service<economy::IIAPService>();
    const auto sold = iap.TakeUnfinished(AsStarted(runId, what, present).*productId);
    return sold ? sold : iap.TakeUnfinished(present.*productId);
}

/// The contents of a run with a pass: its entry in a list of the settings, or none. Once started, the run
/// keeps them, though the list has others by now or has lost them.
template <class Contents>
std::optional<Contents> ContentsOf(const std::string& runId, const Contents* present) {
    std::vector<Contents> listed;
    if (present) listed.push_back(*present);
    const auto started = AsStarted(runId, "settings", listed);
    // What is listed now also helps a run that was once met without its settings.
    if (!started.empty()) listed = started;
    if (listed.empty()) return {};
    Contents own = std::move(listed.front());
    own.BattlePassConfig = (present ? *present : own).BattlePassConfig.ForEvent(runId);
    return own;
}

}  // namespace live
