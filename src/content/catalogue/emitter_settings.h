#pragma once

#include "frame/record.h"

namespace content {

/// How a book's stickers are drawn from its pool.
struct EmitterMechanics {
    int Depth = 10;                 ///< The draw picks among this many units at the front of the pool.
    float PlusOneStagePercent = 0;  ///< Share of fresh stickers with four stages on the event boards.
    RECORD(Depth, PlusOneStagePercent)
    USABLE(AsCount(Depth))
};

/// The emit cycle of one book: SubCycleCount times CountInSubCycle emits with short delays between, then the
/// long cooldown.
struct EmitterSettings {
    int CountInSubCycle = 10;
    float DelayBetweenSubCycles = 10;
    float CooldownBetweenCycles = 600;
    int SubCycleCount = 3;
    content::EmitterMechanics EmitterMechanics;
    RECORD(CountInSubCycle, DelayBetweenSubCycles, CooldownBetweenCycles, SubCycleCount, EmitterMechanics)
    USABLE(AsCount(CountInSubCycle), AsDuration(DelayBetweenSubCycles), AsDuration(CooldownBetweenCycles),
           AsCount(SubCycleCount))
};

}  // namespace content
