#pragma once

#include <functional>

#include "economy/iap_payout.h"
#include "events/race/race_skin.h"
#include "live/event_pop_ups.h"

namespace events {

/// Offers the start of a tour. It stays open after the tap: the caller hides it.
class RaceHubPopUp : public ui::WindowPopUp {
  public:
    /// The reward for the start flies to its counter.
    RaceHubPopUp() : WindowPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(std::function<void()> onStartRace, const std::string& titleText,
                   const economy::IAPPayout* rewardForStart);
    void UpdateTimerText(const std::string& time) { _timerText->SetText(time); }
    void SetSkin(const RaceSkinSkinData& skin);

  private:
    void Start();
    engine::Ref<engine::Picture> _picture;
    std::vector<engine::Ref<engine::Picture>> _rivals;
    engine::Ref<ui::ScaleButton> _startRaceButton;
    engine::Ref<engine::Label> _timerText;
    engine::Ref<engine::Node> _parentReward;
    std::function<void()> _onStartRace;
};

/// Looks for rivals while the player waits for the start.
class RaceSearchPlayerView : public frame::PopUp {
  public:
    RaceSearchPlayerView() : PopUp(frame::PopUpAutoHideBannerAndCurrency) {}
    void Build() override;
    using PopUp::ShowPopUp;
    /// Calls back when all rivals have been found, and then hides.
    void ShowPopUp(std::function<void()> callback);
    void SetSkin(const RaceSkinSkinData& skin);

  private:
    engine::Routine Search(std::function<void()> callback);
    engine::Ref<engine::Node> _lupa;
    engine::Ref<engine::Label> _text;
    std::vector<engine::Ref<engine::Node>> _rivals;
    std::vector<engine::Ref<engine::Picture>> _faces;
    engine::RoutineHandle _search;
};

/// The tour is over, and there is a result to see.
class RaceEndPopUp : public ui::WindowPopUp {
  public:
    RaceEndPopUp() : WindowPopUp(frame::PopUpAutoHideBannerAndCurrency) {}
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(const std::string& text, std::function<void()> nextAction);
    void SetSkin(const RaceSkinSkinData& skin);

  private:
    engine::Ref<engine::Picture> _picture;
    std::function<void()> _nextAction;
};

/// Shows the rewards for the player's place, which an ad doubles.
class RaceRewardsPopUp : public live::EventPopUp {
  public:
    RaceRewardsPopUp() : EventPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Build() override;
    using PopUp::ShowPopUp;
    /// `take` grants the payouts; it comes once, with the player's first decision. The second half is granted
    /// here when the ad was watched. `closed` comes when the player has seen everything.
    void ShowPopUp(const economy::Payouts& payouts, std::function<void()> take, std::function<void()> closed);

  private:
    void Take();
    void Double();
    void ShowRewards();
    engine::Routine ShowLater();

    engine::Ref<engine::Node> _doubleRewardButton, _rewardButton;
    economy::Payouts _payouts;
    std::function<void()> _take, _closed;
};

/// Explains the race.
class RaceInfoPopUp : public live::FadeOutInfoPopUp {
  public:
    void Build() override;
    void SetSkin(const RaceSkinSkinData& skin);

  private:
    engine::Ref<engine::Picture> _runner;
};

}  // namespace events
