#pragma once

#include <functional>

#include "economy/currency/currency_storage.h"
#include "economy/iap_payout.h"
#include "ui/window_pop_up.h"

namespace minigame {

/// Sells a booster to a player who has none, for gems or an ad. The pack goes to the player's balance, and
/// one booster of it starts at once.
class BuyBoosterPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    void Initialize(economy::CurrencyType boosterType, std::function<void()> start);

  private:
    void BuyForGems();
    void BuyForAd();
    void Start();

    economy::IAPPayoutByPrice _pack;
    std::string _placement;
    std::function<void()> _start;
    engine::Ref<engine::Picture> _boosterIcon;
    engine::Ref<engine::Label> _countText, _description, _priceText;
    engine::Ref<ui::ScaleButton> _adsBuyBoosterButton;
};

}  // namespace minigame
