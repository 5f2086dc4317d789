#pragma once

#include <optional>

#include "economy/iap_payout.h"
#include "economy/shop/not_enough_energy_config.h"
#include "economy/shop/payout_view.h"
#include "frame/counters.h"
#include "ui/window_pop_up.h"

namespace economy {

class CurrencyRepository;

/// Refills an energy: for gems at a price that climbs over the day, or for watching ads, so many a day.
/// Players who never had a refill may get the first one as a gift. It serves the energy it was last opened
/// for, and stays shut while that is full.
class NotEnoughEnergyPopUp : public ui::WindowPopUp {
  public:
    NotEnoughEnergyPopUp() : WindowPopUp(frame::PopUpAutoHideBanner) {}
    void Build() override;
    void ShowPopUp() override;
    /// The trigger says that the player was just refused something for lack of energy.
    void ShowPopUp(EnergyType energyType, bool isNotEnoughEnergyTrigger = false);

    engine::Signal<> OnEnergyBuy;  ///< Energy was given, whatever it was paid with.
    engine::Signal<> OnNotEnough;  ///< The gems did not suffice.
    engine::Signal<> OnRefresh;    ///< Other buttons may be there than before.

    economy::EnergyType EnergyType() const { return _energyType; }
    /// The one a newcomer should tap; null when none would do anything.
    engine::Node* GetTutorButtonTransform() const;

  protected:
    void OnEnabled() override;
    void OnDisabled() override { _purchaseComplete.Disconnect(); }
    void PopUpClose() override;

  private:
    /// A way to get energy: a button with a tag that says how much.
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
    /// The dearest offer that runs, for those who have few gems.
    engine::Ref<engine::Node> _extraOffer;
    engine::Connection _purchaseComplete;
    Offer _buyEnergy, _getEnergyForFree, _getEnergyFree;
};

}  // namespace economy
