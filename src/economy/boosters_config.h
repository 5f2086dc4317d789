#pragma once

#include "config/condition.h"
#include "frame/record.h"

namespace economy {

/// Which boosters are offered where, and how many gems a bundle of each costs.
struct BoostersConfig {
    static constexpr char ConfigKey[] = "BoostersConfig";
    bool IsHintActive = true;  ///< In the books of events.
    bool IsAutoPasteActive = true;
    bool IsHintActiveInCore = false;  ///< In the books of the main board.
    bool IsAutoPasteActiveInCore = false;
    config::ConditionWrapper IsBoostersActiveInCore;
    int HintBuyPrice = 20;
    int HintBuyCount = 3;
    bool IsBuyHintForGemAvailable = true;
    int AutoPastePrice = 50;
    int AutoPasteCount = 1;
    bool IsBuyAutoPasteForGemAvailable = true;
    int DestroyBuyPrice = 20;
    int DestroyBuyCount = 1;
    int ShuffleBuyPrice = 20;
    int ShuffleBuyCount = 1;
    RECORD(IsHintActive, IsAutoPasteActive, IsHintActiveInCore, IsAutoPasteActiveInCore,
           IsBoostersActiveInCore, HintBuyPrice, HintBuyCount, IsBuyHintForGemAvailable, AutoPastePrice,
           AutoPasteCount, IsBuyAutoPasteForGemAvailable, DestroyBuyPrice, DestroyBuyCount, ShuffleBuyPrice,
           ShuffleBuyCount)
    USABLE(AsCount(HintBuyCount), AsCount(AutoPasteCount), AsCount(DestroyBuyCount), AsCount(ShuffleBuyCount),
           AsPrice(HintBuyPrice), AsPrice(AutoPastePrice), AsPrice(DestroyBuyPrice), AsPrice(ShuffleBuyPrice))
};

}  // namespace economy
