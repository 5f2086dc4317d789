#pragma once

#include <functional>

#include "economy/purchases/sale.h"
#include "frame/counters.h"
#include "live/event_pop_ups.h"

namespace live {

/// The ticket: every reward of a pass in one list, and its price. It can be bought as long as `isOnSale` says
/// so.
class BattlePassOfferPopUp : public EventPopUp {
  public:
    BattlePassOfferPopUp() : EventPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    /// Whether the offer may open without a tap. A yes starts the next gap: ask only just before you open it.
    bool IsCanShowPopUp();
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(const Payouts& payouts, const std::string& productId, std::function<bool()> isOnSale,
                   std::function<void()> purchasedFast, std::function<void()> purchased);

  private:
    static constexpr float BuyBattlePassPopUpGap = 600;
    frame::GapWrapper _showGap{"battle_pass_offer_show_gap", true};
    std::string _productId;
    std::function<void()> _purchasedFast, _purchased;
    engine::Ref<economy::Sale> _sale;
    engine::Ref<engine::Label> _price;
};

}  // namespace live
