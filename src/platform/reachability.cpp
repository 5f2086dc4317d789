/*
 * Holds one network state for the whole program, read from the settings at the first question
 * unless SetNetworkReachability came before.
 */
#include "platform/reachability.h"

#include <optional>

#include "platform/settings.h"

namespace platform {

namespace {

struct NetworkSettings {
    Reachability State = Reachability::ReachableViaLocalNetwork;
    RECORD(State)
};
std::optional<Reachability> present;

}  // namespace

Reachability NetworkReachability() {
    if (!present) present = Settings<NetworkSettings>("Network").State;
    return *present;
}

void SetNetworkReachability(Reachability reachability) {
    present = reachability;
}

}  // namespace platform
