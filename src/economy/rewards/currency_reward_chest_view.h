#pragma once

#include <functional>
#include <string>
#include <vector>

#include "economy/chests_config.h"
#include "engine/routine.h"
#include "engine/tween.h"
#include "engine/visuals.h"

namespace ui {
class ScaleButton;
}

namespace economy {

class ChestOpener;

/// The screen on which a chest opens and shows its rewards. The player can double them for an ad or for gems.
/// The rewards were already granted with the chest; the second half is granted as soon as it is paid for.
class CurrencyRewardChestView : public engine::Component {
  public:
    /// Called when the player has seen the rewards, doubled or not. Returns whether the view stays open for
    /// the next chest.
    using TakeRewards = std::function<bool(const Payouts& payouts)>;
    static CurrencyRewardChestView& Build(engine::Node& parent);

    void ShowChest(Payouts payouts, engine::Sprite chestSprite, ChestSkin skin, TakeRewards onTakeRewards,
                   const std::string& placement);
    bool IsOpen() const { return GetNode().IsActiveSelf(); }

    void DoubleItButtonClicked();
    void DoubleItButtonClickedForHard();
    void GetRewards();

  private:
    enum class CurrencyRewardChestState { Chest, RewardChoice, RewardedVideo, RewardReady };
    using State = CurrencyRewardChestState;
    engine::Routine Opening();
    void HideStages();
    void SetState(State state);
    void ShowRewards();
    void RestoreRewardChoice();
    void PlayRewardsReveal();
    void ShowDoubled();
    std::string DoublePlacement() const { return _placement + "_double_rewards"; }

    engine::Ref<engine::Node> _rewardsState, _payoutsContainer;
    engine::Ref<engine::Label> _hardPrice, _title;
    engine::Ref<ui::ScaleButton> _doubleRewardButton, _doubleRewardButtonForHard, _rewardButton,
        _getWithoutDoubleButton;
    engine::Ref<ChestOpener> _defaultChestOpener, _activeChestOpener;
    std::vector<engine::Ref<ChestOpener>> _skinChestOpeners;

    float _rewardsRevealFadeDuration = 0.18f, _rewardsRevealDelay = 0.12f;
    float _rewardScaleDuration = 0.28f, _rewardStaggerDelay = 0.045f, _rewardOvershootScale = 1.08f;
    float _buttonRevealDelay = 0.18f;

    State _state = State::Chest;
    Payouts _payouts;
    engine::Sprite _chestSprite;
    TakeRewards _onTakeRewards;
    std::string _placement;
    engine::RoutineHandle _openRoutine;
    engine::TweenHandle _rewardsRevealSequence;
};

}  // namespace economy
