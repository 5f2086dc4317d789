#pragma once

#include <vector>

#include "config/condition.h"
#include "economy/iap_payout.h"

namespace board {

struct ReturnTimeSettings {
    int _minReturnSeconds = 30, _maxReturnSeconds = 90;
    RECORD(_minReturnSeconds, _maxReturnSeconds)
    USABLE(AsDuration(_minReturnSeconds), AsDuration(_maxReturnSeconds))

    int CalculateRandomDeliveryDuration(engine::Random& random = engine::Random::Shared()) const {
        return random.Range(_minReturnSeconds, _maxReturnSeconds + 1);
    }
};

/// How a player who doesn't want to wait brings the van home sooner: with gems or an ad.
struct SpeedUpSettings {
    config::ConditionWrapper IsReward =
        config::ConditionWrapper::None();  ///< Paid with an ad, else with gems.
    int SecondsPerReward = 6000;
    int SecondsPerHard = 60;
    RECORD(IsReward, SecondsPerReward, SecondsPerHard)

    /// The price in gems for the rest of a trip; at least 1.
    int CalculatePrice(double secondsLeft) const;
};

struct RewardsSettings {
    int MinStickersDrop = 0, MaxStickersDrop = 0;  ///< Free stickers of the delivery's book.
    std::vector<economy::RangeIAPPayout> OtherRewards;
    RECORD(MinStickersDrop, MaxStickersDrop, OtherRewards)
    USABLE(AsCount(MinStickersDrop), AsCount(MaxStickersDrop))
};

/// Delivery items that come in a bubble.
struct BubbleSettings {
    config::ConditionWrapper IsReward =
        config::ConditionWrapper::None();  ///< Opened with an ad, else with gems.
    float TimeForDestroy = 0;
    std::vector<int> _openBubblePrices;
    RECORD(IsReward, TimeForDestroy, _openBubblePrices)
    USABLE(AsDuration(TimeForDestroy), AsPrice(_openBubblePrices))

    int GetOpenBubblePrice(int stageIndex) const;
};

struct DeliverySettings {
    board::ReturnTimeSettings ReturnTimeSettings;
    board::SpeedUpSettings SpeedUpSettings;
    board::RewardsSettings RewardsSettings;
    board::BubbleSettings BubbleSettings;
    RECORD(ReturnTimeSettings, SpeedUpSettings, RewardsSettings, BubbleSettings)
};

struct DeliveryPreset {
    config::ConditionWrapper Condition = config::ConditionWrapper::None();
    board::DeliverySettings DeliverySettings;
    RECORD(Condition, DeliverySettings)
};

struct OpenLevelPreset {
    config::ConditionWrapper Condition;
    int PlayerLevel = 3;
    RECORD(Condition, PlayerLevel)
};

/// Without a preset that holds for the player there are no deliveries at all.
struct DeliveryConfig {
    static constexpr char ConfigKey[] = "DeliveryConfig";

    bool IsDoubleItForHard = false;  ///< Rewards are doubled for gems, else for an ad.
    int HardCount = 0;
    std::vector<DeliveryPreset> _deliveryPresets;
    int _defaultOpenLevel = 3;
    std::vector<OpenLevelPreset> _openLevelPresets;
    RECORD(IsDoubleItForHard, HardCount, _deliveryPresets, _defaultOpenLevel, _openLevelPresets)
    USABLE(AsPrice(HardCount))

    /// The level of the player's profile at which deliveries begin.
    int GetOpeningPlayerLevel() const;
    /// Null when no preset holds.
    const DeliverySettings* TryGetDeliverySettings() const;
};

}  // namespace board
