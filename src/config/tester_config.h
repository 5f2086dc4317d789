#pragma once

#include "frame/record.h"

namespace config {

/// Whether the debug panel treats this player as a tester.
struct IsTesterConfig {
    static constexpr char ConfigKey[] = "IsTesterConfig";
    bool IsTester = false;
    RECORD(IsTester)
};

}  // namespace config
