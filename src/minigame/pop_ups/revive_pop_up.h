#pragma once

#include <functional>
#include <optional>

#include "frame/counters.h"
#include "minigame/score.h"
#include "ui/window_pop_up.h"

namespace minigame {

/// One more try for a lost run, for gems or for an ad, so many a day.
class RevivePopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    void Initialize(std::function<void()> reviveAction, std::function<void()> closeAction);
    void ShowPopUp() override;

  protected:
    void Close() override;

  private:
    void UpdateView();
    void ReviveForGems();
    void ReviveForAd();
    void Revive();

    std::function<void()> _reviveAction, _closeAction;
    std::optional<frame::RewardAdLimit> _buyReviveRewardedAdLimit;
    ScoreWrapper _score;
    engine::Ref<engine::Label> _currentScore, _revivePriceText, _limitCounterText;
    engine::Ref<ui::ScaleButton> _adsReviveButton;
};

}  // namespace minigame
