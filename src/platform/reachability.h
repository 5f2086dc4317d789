#pragma once

namespace platform {

enum class Reachability { NotReachable, ReachableViaCarrierData, ReachableViaLocalNetwork };

/// What the device says about its network. A desktop has no such report: it counts as reachable until a
/// tester switches it off.
Reachability NetworkReachability();
void SetNetworkReachability(Reachability reachability);

inline bool IsNetworkEnabled() {
    return NetworkReachability() != Reachability::NotReachable;
}

}  // namespace platform
