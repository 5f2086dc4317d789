/*
 * Puts a countdown in front of an interstitial and pays for it afterwards. Show reads the rewards,
 * opens the window and starts Count, which requests the ad after three seconds. Then
 * InterstitialClosed grants the rewards, or InterstitialFailed just closes the window. _isAdBreak
 * links these steps, so an ad without a break grants nothing.
 */
#include "economy/rewards/ad_break_pop_up.h"

#include <algorithm>

#include "config/remote_settings.h"
#include "economy/currency/currency_storage.h"
#include "economy/offers/offer_parts.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"

namespace economy {

using frame::Service;

void AdBreakPopUp::Build() {
    Window("Ad break", ui::Theme::Blue, {900, 860});
    RemoveCloseButton();
    Picture("video", {0, 210}, 230, ui::Swing());
    Text("A short break, then the fun goes on!", {0, 30});
    _rewardsView = Sheet().AddChild("Rewards", engine::Place::Center({0, -110}, {760, 190}));
    _timer = Text("", {0, -310}, ui::Theme::Huge);
}

void AdBreakPopUp::ReadRewards() {
    if (std::exchange(_areRewardsRead, true)) return;
    _payouts = config::GetConfig<config::AdsConfig>()->AdBreakConfiguration.GetPayouts();
    Payouts seen = _payouts;
    // Only the picture leaves no_ads out. _payouts keeps it, so it is still granted.
    std::erase_if(seen, [](const auto& payout) { return payout.Type == IAPPayoutType::no_ads; });
    AddPayouts(*_rewardsView, {0, 0}, _rewardsView->Size(), seen, PayoutViewType::Square);
}

void AdBreakPopUp::Show(bool isAdBreak, std::function<void()> showAd) {
    if (!isAdBreak) return showAd();
    _isAdBreak = true;
    ReadRewards();
    _rewardsView->SetActive(!_payouts.empty());
    ShowPopUp();
    // The requested ad must come even if this window is closed.
    engine::RunGlobal(Count(this, std::move(showAd)));
}

engine::Routine AdBreakPopUp::Count(engine::Ref<AdBreakPopUp> popUp, std::function<void()> showAd) {
    for (int left = Delay; left > 0; --left) {
        if (popUp) popUp->_timer->SetText(std::to_string(left));
        co_await engine::Seconds(1);
    }
    showAd();
}

void AdBreakPopUp::InterstitialClosed() {
    // The flag is cleared before granting, so a second call for the same ad grants nothing.
    if (!std::exchange(_isAdBreak, false)) return;
    Rewards().HandlePayouts(_payouts, CurrencyPlacements::AdBreak);
    RewardsPopUp().Show(false, _payouts);
    HidePopUp();
}

void AdBreakPopUp::InterstitialFailed() {
    if (std::exchange(_isAdBreak, false)) HidePopUp();
}

}  // namespace economy
