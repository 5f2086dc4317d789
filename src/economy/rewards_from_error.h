#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "economy/iap_payout.h"
#include "frame/record.h"
#include "frame/saved.h"

namespace economy {

/// A reward that makes up for an error in the game. Each affected player gets it once.
struct RewardFromErrorInfo {
    std::string UniqueId;
    std::vector<IAPPayout> Payouts;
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

}  // namespace economy
