#pragma once

#include <string>

#include "config/iap_payout.h"
#include "content/catalogue/level_data.h"

namespace board {

struct StickerKind;

/// Balls with a reward inside. Two equal balls merge into one with a greater reward, and a tap collects the
/// reward at any stage. A new family is one more constant below, with kinds made like those of the energy
/// balls.
struct CollectableFamily {
    struct Stage {
        float TargetWorldSize;
        int Amount;
        int OpenCurrencyPrice;  ///< The price in gems of a ball in a bubble.
    };
    const char* Id;  ///< "x" needs the pictures "x_1", "x_2" … of art.json.
    const char* Title;
    const char* Content;
    config::IAPPayoutType Type;
    std::string (*AnalyticName)();  ///< What the reward inside is called in analytics.
    engine::Color Color;            ///< The splash when two merge.
    std::vector<Stage> Stages;

    content::StickerInitializeData Describe() const;
};
extern const CollectableFamily EnergyBalls, HardBalls;
extern const StickerKind EnergyBall, EnergyBallInBubble, HardBall, HardBallInBubble;

}  // namespace board
