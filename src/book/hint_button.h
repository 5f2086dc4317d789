#pragma once

#include <functional>
#include <string>

#include "config/ads_config.h"
#include "economy/currency/currency_storage.h"
#include "economy/iap_payout.h"
#include "ui/window_pop_up.h"

namespace book {

/// One of the book's two boosters, with the data for buying more of it.
struct Booster {
    economy::CurrencyType currencyType = economy::CurrencyType::StickerBookHint;
    economy::IAPPayout pack;
    config::AdRewardPlacement adRewardPlacement = config::AdRewardPlacement::hints_offer;
    std::string currencyPlacement, title;
    int price = 0;
    bool isBuyForGemAvailable = true;

    /// Shows where a sticker belongs.
    static Booster Hint();
    /// Pastes all collected stickers.
    static Booster AutoPaste();
};

/// A booster's button with the number that the player has. A player who has none is offered some.
class HintButton : public engine::Component {
  public:
    /// `tryUse` returns whether there was anything to do; only then a booster is taken.
    static HintButton& Create(engine::Node& parent, const engine::Placement& placement, Booster booster,
                              std::function<bool()> tryUse);

    engine::Signal<economy::CurrencyType> HintActivated;
    void TryShowHint();

  private:
    void UpdateView();
    Booster _booster;
    std::function<bool()> _tryUse;
    economy::CurrencyRepository* _currency = nullptr;
    engine::Ref<engine::Label> _hintsCount;
};

/// Sells a pack of a booster for gems, or gives it for an ad.
class HintOfferPopUp : public ui::WindowPopUp {
  public:
    HintOfferPopUp() : WindowPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(const Booster& booster);

  private:
    void ShowBought(const economy::IAPPayout& pack);
    Booster _booster;
    engine::Ref<engine::Picture> _icon;
    engine::Ref<engine::Label> _textBuyCount;
    engine::Ref<engine::Node> _buttons;
};

}  // namespace book
