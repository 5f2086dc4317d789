#pragma once

#include <functional>

#include "frame/counters.h"
#include "minigame/score.h"
#include "ui/window_pop_up.h"

namespace minigame {

/// Offers to go on with a lost run, for gems or for an ad. There is a limit for each day.
class RevivePopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    void Initialize(std::function<void()> closeAction);
    using PopUp::ShowPopUp;
    /// `reviveAction` gives the second chance. It must also work without the scene, since the player may
    /// leave during the ad.
    void ShowPopUp(std::function<void()> reviveAction);
    /// The run is over.
    void Close() override;

  private:
    void UpdateView();
    void ReviveForGems();
    void ReviveForAd();

    std::function<void()> _reviveAction, _closeAction;
    ScoreWrapper _score;
    engine::Ref<engine::Label> _currentScore, _revivePriceText, _limitCounterText;
    engine::Ref<ui::ScaleButton> _adsReviveButton;
};

}  // namespace minigame
