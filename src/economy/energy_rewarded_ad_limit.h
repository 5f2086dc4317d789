#pragma once

#include <vector>

#include "config/condition.h"
#include "frame/record.h"

namespace economy {

struct EnergyRewardedAdLimitExample {
    int Limit = -1;  ///< For each day; -1: no limit.
    config::ConditionWrapper ActivationAttribute;
    RECORD(Limit, ActivationAttribute)
};

/// How many energy refills a day a player may get for ads. The first entry whose condition holds decides.
struct EnergyRewardedAdLimitData {
    bool IsEnabled = false;
    std::vector<EnergyRewardedAdLimitExample> LimitExamples;
    RECORD(IsEnabled, LimitExamples)

    EnergyRewardedAdLimitExample GetCurrentLimit() const {
        for (const auto& example : LimitExamples)
            if (example.ActivationAttribute.IsTrue()) return example;
        return {};
    }
};

}  // namespace economy
