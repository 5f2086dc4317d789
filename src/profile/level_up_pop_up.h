#pragma once

#include <string>

#include "economy/iap_payout.h"
#include "economy/rewards/chest_open_animation.h"
#include "ui/window_pop_up.h"

namespace profile {

/// Celebrates a new level. A tap anywhere shows the rewards, which the player has already.
class LevelUpPopUp : public ui::WindowPopUp {
  public:
    LevelUpPopUp() : WindowPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(int level, economy::Payouts payouts, const std::string& placement);

  private:
    void OpenRewards();
    engine::Ref<engine::Label> _levelText;
    engine::Ref<ui::ScaleButton> _tapButton;
    economy::Payouts _payouts;
    std::string _placement;
    economy::PlayerProfileRewardChestOpenAnimation _opening;
};

}  // namespace profile
