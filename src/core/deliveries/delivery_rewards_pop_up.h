#pragma once

#include <string>

#include "economy/iap_payout.h"
#include "engine/tween.h"
#include "ui/window_pop_up.h"

namespace core {

struct DeliveryRewards {
    // As they were before doubling.
    int StickersCount = 0;
    economy::Payouts Payouts;
    bool IsDouble = false;
    RECORD(StickersCount, Payouts, IsDouble)
};

/// What the van has brought: stickers of the delivery's book and other rewards, which the player may double
/// once before taking them. It grants nothing itself.
class DeliveryRewardsPopUp : public ui::WindowPopUp {
  public:
    DeliveryRewardsPopUp() : WindowPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Build() override;
    using PopUp::ShowPopUp;
    /// With a price, doubling costs gems; without one, an ad. Rewards that are doubled already can only be
    /// taken.
    void ShowPopUp(const engine::Sprite& item, const std::string& stickerBookId,
                   const DeliveryRewards& rewards, int doublingPrice);

    /// They are paid for: whoever grants them must not lose them any more.
    engine::Signal<const DeliveryRewards&> OnDouble;
    engine::Signal<const DeliveryRewards&> OnTakeRewards;

  private:
    void ShowRewards();
    void DoubleForGems();
    void DoubleForAd();
    void Double();
    void Take();
    engine::Routine OfferSmall();

    DeliveryRewards _rewards;
    int _doublingPrice = 0;
    bool _isWaitingForAd = false;
    engine::Ref<engine::Picture> _item;
    engine::Ref<engine::Node> _book, _row, _doubleForAd, _doubleForGems, _getSmall, _getBig;
    engine::Ref<engine::Label> _count, _price;
};

}  // namespace core
