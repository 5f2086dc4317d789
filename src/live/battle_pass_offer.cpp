#include "live/battle_pass_offer.h"

#include "economy/purchases/iap_service.h"
#include "ui/price.h"

namespace live {

namespace Theme = ui::Theme;

bool BattlePassOfferPopUp::IsCanShowPopUp() {
    if (!_showGap.IsGapTestPassed(BuyBattlePassPopUpGap)) return false;
    _showGap.UpdateGapSave();
    return true;
}

void BattlePassOfferPopUp::Build() {
    EventWindow({920, 1200}, {0, 390}, 220);
    Dress({.Title = "Golden ticket", .Candy = Theme::Purple, .Sprite = "battle_pass"});
    Text("All of this can be yours", {0, 220}, Theme::Large);
    _sale = GetNode().Add<economy::Sale>(*this);
    auto& button =
        Button({Theme::Green, "$9.99", [this] { _sale->Buy(_productId, _purchasedFast, _purchased); }},
               {0, -460}, {480, 156});
    _price = ui::Priced(button).GetNode().GetInChildren<engine::Label>();
}

void BattlePassOfferPopUp::ShowPopUp(const Payouts& payouts, const std::string& productId,
                                     std::function<bool()> isOnSale, std::function<void()> purchasedFast,
                                     std::function<void()> purchased) {
    _productId = productId;
    _purchasedFast = std::move(purchasedFast);
    _purchased = std::move(purchased);
    _sale->Begin(std::move(isOnSale));
    _price->SetText(frame::Service<economy::IIAPService>().GetPriceText(productId));
    ShowPayouts({0, -110}, {800, 480}, payouts);
    ShowPopUp();
}

}  // namespace live
