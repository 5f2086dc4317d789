#pragma once

#include <vector>

#include "content/catalogue/boosters_config.h"
#include "ui/window_pop_up.h"

namespace menu {

/// Hands out what makes up for a fault of ours, each once.
class RewardFromErrorPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    /// With all that the player has still to get; false when that is nothing.
    static bool TryShow();

    using PopUp::ShowPopUp;
    void ShowPopUp(economy::Payouts iapPayouts, std::vector<content::RewardFromErrorRepository> repositories);

  private:
    void Claim();
    economy::Payouts _iapPayouts;
    std::vector<content::RewardFromErrorRepository> _repositories;
    engine::Ref<engine::Node> _rewardsParent;
};

}  // namespace menu
