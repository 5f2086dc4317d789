#pragma once

#include <string>

#include "config/iap_payout.h"
#include "content/catalogue/level_data.h"

namespace board {

struct StickerKind;

/// Balls with a reward inside: two equal ones merge into a greater one, and a tap collects what is in it at
/// any stage.
struct CollectableFamily {
    struct Stage {
        float TargetWorldSize;
        int Amount;
        int OpenCurrencyPrice;  ///< In gems, when it comes in a bubble.
    };
    const char* Id;  ///< Also the beginning of its pictures' names.
    const char* Title;
    const char* Content;
    config::IAPPayoutType Type;
    std::string (*AnalyticName)();  ///< What the reward inside is called in analytics.
    engine::Color Color;            ///< Of what splashes when two merge.
    std::vector<Stage> Stages;

    content::StickerInitializeData Describe() const;
};
extern const CollectableFamily EnergyBalls, HardBalls;
extern const StickerKind EnergyBall, EnergyBallInBubble, HardBall, HardBallInBubble;

}  // namespace board
