#pragma once

namespace platform {

enum class Reachability { NotReachable, ReachableViaCarrierData, ReachableViaLocalNetwork };

/// The device's report about its network. A desktop has none: its network counts as reachable until a tester
/// switches it off.
Reachability NetworkReachability();
void SetNetworkReachability(Reachability reachability);

inline bool IsNetworkEnabled() {
    return NetworkReachability() != Reachability::NotReachable;
}

}  // namespace platform
