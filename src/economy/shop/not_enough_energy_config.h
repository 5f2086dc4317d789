#pragma once

#include <vector>

#include "economy/currency/energy_service.h"
#include "economy/energy_rewarded_ad_limit.h"

namespace economy {

/// The ways to refill one energy. Each refill of a day uses the next entry of the lists.
struct NotEnoughEnergyData {
    bool IsFreeRefillEnabled = false;  ///< The very first refill costs nothing.
    bool IsGemRefillEnabled = true;
    bool HideRewardedOfferWhenLimitReached = false;
    int RewardEnergy = 25;  ///< The energy for an ad when EnergyCountForReward is empty.
    int EnergyCountForSoft = 100;
    std::vector<int> EnergyPriceForSoftList;  ///< In gems; empty: always 60.
    economy::EnergyRewardedAdLimitData EnergyRewardedAdLimitData;
    /// A player who has enough gems for a refill is not offered an ad.
    bool IsRewardButtonDeactivateIfEnough = true;
    std::vector<int> EnergyCountForReward;
    RECORD(IsFreeRefillEnabled, IsGemRefillEnabled, HideRewardedOfferWhenLimitReached, RewardEnergy,
           EnergyCountForSoft, EnergyPriceForSoftList, EnergyRewardedAdLimitData,
           IsRewardButtonDeactivateIfEnough, EnergyCountForReward)
    USABLE(AsAmount(RewardEnergy), AsAmount(EnergyCountForSoft), AsPrice(EnergyPriceForSoftList),
           AsAmount(EnergyCountForReward))
};

struct NotEnoughEnergyConfig {
    static constexpr char ConfigKey[] = "NotEnoughEnergyConfig";
    struct NotEnoughEnergyPreset {
        config::ConditionWrapper Condition;
        NotEnoughEnergyData Preset;
        RECORD(Condition, Preset)
    };
    struct ConfigByEnergyType {
        economy::EnergyType EnergyType = economy::EnergyType::Base;
        std::vector<NotEnoughEnergyPreset> Presets;
        RECORD(EnergyType, Presets)
    };
    std::vector<ConfigByEnergyType> _configs;
    RECORD(_configs)

    /// The first preset whose condition holds; without one the defaults.
    NotEnoughEnergyData GetData(EnergyType type) const {
        for (const auto& config : _configs) {
            if (config.EnergyType != type) continue;
            for (const auto& preset : config.Presets)
                if (preset.Condition.IsTrue()) return preset.Preset;
            break;
        }
        return {};
    }
};

}  // namespace economy
