#pragma once

#include <string>

#include "economy/iap_payout.h"
#include "engine/tween.h"
#include "frame/saved.h"
#include "ui/window_pop_up.h"

namespace core {

struct DeliverySkin;

struct DeliveryRewards {
    int StickersCount = 0;
    economy::Payouts Payouts;
    int MostStickers = 1000;  ///< What the book still has, doubled or not.
};

/// The number of stickers that the player owns but that are not on the board yet. They come with the next
/// visit at the latest.
inline const frame::SavedIntWrapper DeliveryStickersToGive("delivery_stickers_to_give", 0, {0, 1000});

/// Shows the van's rewards: stickers of the delivery's book and others. The player may double them once,
/// which also takes them: afterwards the window only shows the doubled amounts.
class DeliveryRewardsPopUp : public ui::WindowPopUp {
  public:
    DeliveryRewardsPopUp() : WindowPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Build() override;
    using PopUp::ShowPopUp;
    /// With a price, doubling costs gems; without one, an ad.
    void ShowPopUp(const DeliverySkin& skin, const std::string& stickerBookId, const DeliveryRewards& rewards,
                   int doublingPrice);

    /// Raised once in each showing: grant these rewards now. They are not doubled, as the second half was
    /// already granted.
    engine::Signal<const DeliveryRewards&> OnTakeRewards;

  private:
    void ShowRewards();
    void DoubleForGems();
    void DoubleForAd();
    void ShowDoubled();
    void Take();
    engine::Routine OfferSmall();

    DeliveryRewards _rewards;
    int _doublingPrice = 0;
    bool _isWaitingForAd = false, _isTaken = false;
    engine::Ref<engine::Picture> _van, _item;
    engine::Ref<engine::Node> _book, _row, _doubleForAd, _doubleForGems, _getSmall, _getBig;
    engine::Ref<engine::Label> _count, _price;
};

}  // namespace core
