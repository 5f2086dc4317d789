#pragma once

#include <optional>
#include <string>
#include <vector>

#include "config/remote_settings.h"
#include "config/shipped_only.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "engine/preferences.h"
#include "frame/begun.h"
#include "live/event_wrapper.h"

namespace live {

/// What the settings had for a run when it started; until then, what they have now.
template <class T>
T AsStarted(const std::string& runId, const std::string& what, const T& present) {
    const std::string key = "unique_event_" + what + "_" + runId;
    const bool isStarted = UniqueEventWrapperRepository(runId).IsStarted;
    // The shipped settings may only stand in for those with which the run was started.
    if (isStarted && config::UseShippedOnly && !engine::Preferences::Has(key)) return present;
    return frame::AsBegun(key, isStarted, present);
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
