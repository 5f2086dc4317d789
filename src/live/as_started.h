#pragma once

#include <string>

#include "config/remote_settings.h"
#include "economy/purchases/iap_data.h"
#include "frame/begun.h"
#include "live/event_wrapper.h"

namespace live {

/// What the settings had for a run when it started; until then, what they have now.
template <class T>
T AsStarted(const std::string& runId, const std::string& what, const T& present) {
    return frame::AsBegun("unique_event_" + what + "_" + runId, UniqueEventWrapperRepository(runId).IsStarted,
                          present);
}

/// The same for something that sells this product. What the store has no longer can't be sold any more: then
/// the present settings hold.
template <class T>
T AsStarted(const std::string& runId, const std::string& what, const T& present, std::string T::*productId) {
    T started = AsStarted(runId, what, present);
    const auto products = config::GetConfig<economy::IAPProductsConfig>();
    return products->Find(started.*productId) ? started : present;
}

}  // namespace live
