#include "book/complete_rewards_routine.h"

#include "book/sticker_book_entry_point.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/currency/currency_storage.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "frame/vibration_service.h"
#include "profile/level_up_pop_up.h"
#include "profile/player_info_provider.h"
#include "ui/turns.h"

namespace book {

using namespace engine;
using namespace economy::CurrencyPlacements;
using frame::Service;

namespace {

void Grant(const economy::Payouts& payouts, const char* placement) {
    if (!payouts.empty()) economy::Rewards().HandlePayouts(payouts, placement);
}

}  // namespace

StickerBookCompleteRewardsRoutine::StickerBookCompleteRewardsRoutine(
    StickerBookEntryPoint& entryPoint, const std::string& stickerBookId, int activeStickersCount,
    const core::StickerBookConfigurationFlags& flags)
    : _entryPoint(entryPoint),
      _starPayout{.Type = economy::IAPPayoutType::player_profile_star, .Amount = activeStickersCount} {
    auto& catalogue = content::Catalogue();
    if (!flags.AddHardBySticker && !flags.UseCoolFinishAnimation)
        _completeLevelRewards = catalogue.GetInfo(stickerBookId)->RewardsForComplete;
    _completeGroupRewards = catalogue.TakeGroupRewards(stickerBookId);
}

// --- At once ---

void StickerBookCompleteRewardsRoutine::GrantImmediateRewards() {
    Grant(_completeLevelRewards, LevelEnd);
    GrantPlayerProfileRewards();
    Grant(_completeGroupRewards, GroupComplete);
}

void StickerBookCompleteRewardsRoutine::GrantPlayerProfileRewards() {
    auto& profile = Service<profile::IPlayerInfoProvider>();
    _isLevelUp = profile.IsLevelUp(_starPayout.Amount);
    _hasNextLevel = profile.GetCurrentLevelProgress().HasNextLevel;
    if (_hasNextLevel) {
        _entryPoint->SetPlayerProfileStarsAccrualStarted();
        Grant({_starPayout}, "");
    }
    // Stars from elsewhere may have led to the last level, whose reward waits for this book.
    _currentPlayerLevel = profile.Level();
    _uncollectedRewards = profile.GetUncollectedRewards();
    profile.MarkUncollectedRewardsCollected();
    Grant(_uncollectedRewards, PlayerProfileLevelRewards);
}

// --- Later ---

Routine StickerBookCompleteRewardsRoutine::PlayAnimationsRoutine(
    std::shared_ptr<StickerBookCompleteRewardsRoutine> rewards) {
    Routine level = ShowCurrencyRewards(rewards->_completeLevelRewards, LevelEnd);
    co_await std::move(level);
    Routine stars = rewards->PlayPlayerProfileRewardsRoutine();
    co_await std::move(stars);
    // It flies to the currency bar, whose place the profile has taken.
    if (!rewards->_completeGroupRewards.empty()) rewards->_entryPoint->ShowPlayerProfile(false);
    Routine group = ShowCurrencyRewards(rewards->_completeGroupRewards, GroupComplete);
    co_await std::move(group);
    rewards->_entryPoint->ShowPlayButton();
}

Routine StickerBookCompleteRewardsRoutine::ShowCurrencyRewards(economy::Payouts rewards,
                                                               std::string placement) {
    if (rewards.empty()) co_return;
    economy::RewardsPopUp().ShowPlacement(rewards, placement);
    // While gems fly, a tap on their counter opens the shop.
    co_await Until(ui::IsScenePlayed);
}

Routine StickerBookCompleteRewardsRoutine::PlayPlayerProfileRewardsRoutine() {
    constexpr float LevelUpPopUpDelayAfterStars = 2, RewardsDelay = 1;
    if (_hasNextLevel) {
        frame::Vibrate();
        Routine stars = _entryPoint->ShowPlayerProfileStars(_starPayout, _isLevelUp);
        co_await std::move(stars);
    }
    if (_uncollectedRewards.empty()) co_return;

    co_await Seconds(_isLevelUp ? LevelUpPopUpDelayAfterStars : RewardsDelay);
    co_await Until(ui::IsScenePlayed);
    // The rewards fly to the currency bar.
    _entryPoint->ShowPlayerProfile(false);
    if (_isLevelUp) {
        auto& popUp = Service<frame::IPopUpService>().GetPopUp<profile::LevelUpPopUp>();
        popUp.ShowPopUp(_currentPlayerLevel, _uncollectedRewards, PlayerProfileLevelRewards);
        auto isClosed = [&popUp] { return !popUp.IsOpen(); };
        co_await Until(isClosed);
    } else {
        economy::RewardsPopUp().ShowPlacement(_uncollectedRewards, PlayerProfileLevelRewards);
    }
    frame::Vibrate();
    co_await Until(ui::IsScenePlayed);
}

}  // namespace book
