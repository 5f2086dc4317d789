#pragma once

#include <optional>

#include "economy/iap_payout.h"
#include "economy/shop/not_enough_energy_config.h"
#include "economy/shop/payout_view.h"
#include "frame/counters.h"
#include "ui/window_pop_up.h"

namespace economy {

class CurrencyRepository;

/// Refills an energy for gems, at a price that rises over the day, or for a limited number of ads. A player's
/// first refill may be free. The pop-up refills the energy for which it was last opened, and doesn't open
/// while that is full.
class NotEnoughEnergyPopUp : public ui::WindowPopUp {
  public:
    NotEnoughEnergyPopUp() : WindowPopUp(frame::PopUpAutoHideBanner) {}
    void Build() override;
    void ShowPopUp() override;
    /// `isNotEnoughEnergyTrigger`: the player has just tried something without enough energy.
    void ShowPopUp(EnergyType energyType, bool isNotEnoughEnergyTrigger = false);

    engine::Signal<> OnEnergyBuy;  ///< Energy was granted for any kind of payment.
    engine::Signal<> OnNotEnough;  ///< The player has too few gems.
    engine::Signal<> OnRefresh;    ///< The buttons may have changed.
    /// Answers OnNotEnough with an offer of gems while the scene exists. Boards have an answer of their own.
    static void OfferGemsIn(engine::Component& scene);

    economy::EnergyType EnergyType() const { return _energyType; }
    /// The button that a newcomer should tap; null when no button can be used.
    engine::Node* GetTutorButtonTransform() const;

  protected:
    void OnEnabled() override;
    void OnDisabled() override { _purchaseComplete.Disconnect(); }
    void PopUpClose() override;

  private:
    /// One way to get energy: a button with a tag that shows the amount.
    struct Offer {
        engine::Ref<ui::ScaleButton> button;
        engine::Ref<RewardExample> amount;
        void Show(bool isShown) const { button->GetNode().SetActive(isShown); }
        bool IsShown() const { return button->GetNode().IsActiveSelf(); }
        void SetAmount(const IAPPayout& payout) const;
    };
    static Offer AddOffer(ui::ScaleButton& button);

    void Serve(economy::EnergyType energyType);
    void RefreshView();
    void RefreshTimes();
    void RefreshExtraOffer();
    engine::Routine Watch();

    void BuyForGems();
    void TakeForFree();
    void WatchForEnergy();
    void EnergyBought();
    IAPPayout EnergyPayout(int amount) const;
    std::string WithEnergyType(const char* placement) const;

    economy::EnergyType _energyType = economy::EnergyType::Base;
    NotEnoughEnergyData _data;
    std::optional<frame::TempInt> _buyEnergyHardPrice, _energyCountForRewardVideo;
    std::optional<frame::EnergyRewardAdLimit> _buyEnergyRewardedAdLimit;
    frame::SavedIntWrapper _energyBuyingCount{"EnergyBuyCountKey"};
    bool _isNotEnoughEnergyTriggered = false, _isEnergyPurchased = false;

    std::vector<engine::Ref<engine::Picture>> _pictures;
    engine::Ref<engine::Label> _message, _price, _limitAmountText;
    /// The most expensive running offer, for players with few gems.
    engine::Ref<engine::Node> _extraOffer;
    engine::Connection _purchaseComplete;
    Offer _buyEnergy, _getEnergyForFree, _getEnergyFree;
};

}  // namespace economy
