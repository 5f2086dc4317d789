#pragma once

#include <string>

#include "economy/iap_payout.h"
#include "engine/tween.h"
#include "frame/saved.h"
#include "ui/window_pop_up.h"

namespace core {

struct DeliveryRewards {
    int StickersCount = 0;
    economy::Payouts Payouts;
};

/// Stickers that the player was given and that are not on the board yet. They come with the next visit at the
/// latest.
inline const frame::SavedIntWrapper DeliveryStickersToGive("delivery_stickers_to_give", 0, {0, 1000});

/// What the van has brought: stickers of the delivery's book and other rewards, which the player may double
/// once before taking them. Doubling them also takes them: afterwards the window only shows how much it was.
class DeliveryRewardsPopUp : public ui::WindowPopUp {
  public:
    DeliveryRewardsPopUp() : WindowPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Build() override;
    using PopUp::ShowPopUp;
    /// With a price, doubling costs gems; without one, an ad.
    void ShowPopUp(const engine::Sprite& item, const std::string& stickerBookId,
                   const DeliveryRewards& rewards, int doublingPrice);

    /// To be granted now, as they came with the van; the second half has been granted already. Once in each
    /// showing.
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
    engine::Ref<engine::Picture> _item;
    engine::Ref<engine::Node> _book, _row, _doubleForAd, _doubleForGems, _getSmall, _getBig;
    engine::Ref<engine::Label> _count, _price;
};

}  // namespace core
