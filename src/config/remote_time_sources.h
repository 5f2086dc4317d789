#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/fields.h"
#include "engine/routine.h"

namespace config {

/// A service on the network that tells the time.
struct RemoteTimeSource {
    struct Answer {
        std::optional<double> Time;  ///< Seconds since 1970, UTC.
        std::string Error;           ///< Only a source that was asked and failed has one.
    };
    const char* Name;
    std::function<engine::Routine(std::shared_ptr<Answer> answer)> Fetch;
};

/// The member "TimeSources" of platform.json: web addresses without a closing slash. A source without one is
/// skipped.
struct RemoteTimeHosts {
    std::string BackEnd, TimeApi, Vk, Dovrin;
    RECORD(BackEnd, TimeApi, Vk, Dovrin)
};

/// In the order in which they are asked, which depends on the region and on how the publisher's configuration
/// service did the last time.
std::vector<RemoteTimeSource> RemoteTimeSources(const RemoteTimeHosts& hosts, bool isRussianRegion,
                                                bool isKelvoDeactivated);

}  // namespace config
