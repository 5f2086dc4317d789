#pragma once

#include <functional>
#include <string>
#include <vector>

#include "economy/iap_payout.h"
#include "engine/node.h"

namespace economy {

struct ChestConfig;
class CurrencyRewardChestView;

/// Shows chests that have been won: each is opened on the screen, and the player takes its rewards.
/// OnRewardsTaken gets the taken rewards, to show them next. They were granted before.
class ChestRewardFlow : public engine::Component {
  public:
    struct Request {
        IAPPayout ChestPayout;
        std::string Placement;
        /// The chests that contained this one. They can't be inside it again.
        std::vector<std::string> OpenedChests;
        std::function<bool()> IsNextPayoutChest;
        std::function<void(const Payouts&)> OnRewardsTaken;
    };
    static ChestRewardFlow& Build(engine::Node& parent);

    /// Ends when the last chest has closed, or at once for an unknown chest.
    engine::Routine Show(Request request);
    void Hide();
    bool IsOpen() const;
    engine::Node& ChestVisualRoot() const { return *_chestVisualRoot; }

  private:
    engine::Ref<engine::Node> _chestVisualRoot;
    engine::Ref<CurrencyRewardChestView> _rewardView;
};

}  // namespace economy
