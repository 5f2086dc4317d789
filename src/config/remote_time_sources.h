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
        std::string Error;           ///< Empty unless the source has failed.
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

/// The sources in the order in which they are asked. It depends on the region and on whether the publisher's
/// configuration service answered the last time.
std::vector<RemoteTimeSource> RemoteTimeSources(const RemoteTimeHosts& hosts, bool isRussianRegion,
                                                bool isKelvoDeactivated);

}  // namespace config
