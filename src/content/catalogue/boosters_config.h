#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "economy/iap_payout.h"
#include "frame/record.h"
#include "frame/saved.h"

namespace content {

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
    USABLE(IsCount(HintBuyCount), IsCount(AutoPasteCount), IsCount(DestroyBuyCount), IsCount(ShuffleBuyCount),
           IsAmount(HintBuyPrice), IsAmount(AutoPastePrice), IsAmount(DestroyBuyPrice),
           IsAmount(ShuffleBuyPrice))
};

/// A reward that makes up for an error in the game. Each affected player gets it once.
struct RewardFromErrorInfo {
    std::string UniqueId;
    std::vector<economy::IAPPayout> Payouts;
    config::ConditionWrapper AttributeCondition;
    RECORD(UniqueId, Payouts, AttributeCondition)
};

struct RewardsFromErrorData {
    static constexpr char ConfigKey[] = "RewardsFromErrorData";
    std::vector<RewardFromErrorInfo> RewardFromErrorInfos;
    RECORD(RewardFromErrorInfos)
};

/// Remembers that such a reward was received.
class RewardFromErrorRepository {
  public:
    explicit RewardFromErrorRepository(const std::string& uniqueId) : _received("received_" + uniqueId) {}
    bool IsReceived() const { return _received; }
    void SetReceived() { _received = true; }

  private:
    frame::SavedBoolWrapper _received;
};

}  // namespace content
