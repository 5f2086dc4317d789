#pragma once

#include <vector>

#include "economy/rewards_from_error.h"
#include "ui/window_pop_up.h"

namespace menu {

/// Grants rewards that make up for errors in the game, each once.
class RewardFromErrorPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    /// Shows all such rewards that the player has not received yet; false when there are none.
    static bool TryShow();

    using PopUp::ShowPopUp;
    void ShowPopUp(economy::Payouts iapPayouts, std::vector<economy::RewardFromErrorRepository> repositories);

  private:
    void Claim();
    economy::Payouts _iapPayouts;
    std::vector<economy::RewardFromErrorRepository> _repositories;
    engine::Ref<engine::Node> _rewardsParent;
};

}  // namespace menu
