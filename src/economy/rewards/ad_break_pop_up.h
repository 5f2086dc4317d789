#pragma once

#include "economy/iap_payout.h"
#include "services/ads/ad_service.h"
#include "ui/window_pop_up.h"

namespace economy {

/// Announces an interstitial, counts down to it, and grants the shown rewards afterwards. The rewards stay
/// the same while the game runs.
class AdBreakPopUp : public ui::WindowPopUp, public services::IAdBreak {
  public:
    /// Nothing else may open before the ad comes, so the counters lead nowhere.
    AdBreakPopUp() : WindowPopUp({frame::Bar::Show, frame::Bar::Show, true}) {}
    void Build() override;

    void Show(bool isAdBreak, std::function<void()> showAd) override;
    void InterstitialClosed() override;
    void InterstitialFailed() override;

  private:
    void ReadRewards();
    static engine::Routine Count(engine::Ref<AdBreakPopUp> popUp, std::function<void()> showAd);

    static constexpr int Delay = 3;
    bool _isAdBreak = false, _areRewardsRead = false;
    Payouts _payouts;
    engine::Ref<engine::Node> _rewardsView;
    engine::Ref<engine::Label> _timer;
};

}  // namespace economy
