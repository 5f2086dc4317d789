#pragma once

#include <functional>

#include "economy/currency/currency_storage.h"
#include "economy/iap_payout.h"
#include "ui/window_pop_up.h"

namespace minigame {

/// Sells a booster to who has none, for gems or an ad. The pack goes to the player's balance, and one of it
/// is used at once.
class BuyBoosterPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    /// `start` uses the booster and answers whether it could; when not, the player keeps the whole pack.
    void Initialize(economy::CurrencyType boosterType, std::function<bool()> start);

  private:
    void BuyForGems();
    void BuyForAd();
    void UseOne();

    economy::CurrencyType _boosterType = economy::CurrencyType::Destroy;
    economy::IAPPayout _pack;
    int _price = 0;
    std::string _placement;
    std::function<bool()> _start;
    engine::Ref<engine::Picture> _boosterIcon;
    engine::Ref<engine::Label> _countText, _description, _priceText;
    engine::Ref<ui::ScaleButton> _adsBuyBoosterButton;
};

}  // namespace minigame
