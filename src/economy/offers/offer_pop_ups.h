#pragma once

#include <memory>
#include <string>
#include <vector>

#include "economy/purchases/iap_data.h"
#include "services/analytics/analytics_service.h"
#include "ui/window_pop_up.h"

namespace economy {

/// Sells one offer in a window of its own. The close button comes only after a moment, and the window closes
/// by itself when the offer ends. A tap on the price opens the shop and buys there.
///
/// The window is made anew for each offer; derived classes fill it.
class OfferPopUp : public ui::WindowPopUp {
  public:
    OfferPopUp() : WindowPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Show(std::shared_ptr<IAPOfferData> data, const std::string& placement);
    void HidePopUp() override;

  protected:
    virtual void Compose(const IAPOfferData& offer) = 0;
    /// One product that can be bought in the window.
    struct Item {
        std::string ProductId, Name, UiName;
    };
    virtual std::vector<Item> Items(const IAPOfferData& offer) const;

    /// The window in the offer's colours, with its discount and its time.
    void OfferWindow(const IAPOfferData& offer, const std::string& title, engine::Vec2 size);
    void AddPurchaseButton(const IAPOfferData& offer, float y);
    /// Buys the offer. For an offer with several products, name the chosen one.
    void PurchaseClick(const std::string& productId = "");

  private:
    engine::Routine ShowCloseButton();
    void SendProductViewed() const;
    void SendUIInteraction(services::UIAction action) const;
    services::ImpressionAdditionalDataParameter Impression(const Item& item) const;

    std::shared_ptr<IAPOfferData> _data;
    std::string _placement;
    int _impressionId = 0;
    bool _isPurchaseClicked = false, _isHiding = true;
};

/// Sells rewards: for ordinary offers and those of live events.
class SingleOfferPopUp : public OfferPopUp {
  protected:
    void Compose(const IAPOfferData& offer) override;
};
/// Sells the double game mode, which needs an explanation instead of rewards.
class BoostOfferPopUp : public OfferPopUp {
  protected:
    void Compose(const IAPOfferData& offer) override;
};
class MultiOfferPopUp : public OfferPopUp {
  protected:
    void Compose(const IAPOfferData& offer) override;
    std::vector<Item> Items(const IAPOfferData& offer) const override;
};
/// Sells some days without ads.
class NoAdsOfferPopUp : public OfferPopUp {
  protected:
    void Compose(const IAPOfferData& offer) override;
};
class NoAdsInfinityOfferPopUp : public OfferPopUp {
  protected:
    void Compose(const IAPOfferData& offer) override;
};

/// Sells energy for gems, in several sizes.
class MultiEnergyOfferPopUp : public ui::WindowPopUp {
  public:
    MultiEnergyOfferPopUp() : WindowPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    void Show(std::shared_ptr<IAPMultiEnergyOfferData> offerData);

  private:
    void AddItem(engine::Vec2 position, const EnergyItemInfo& info);
    void Buy(const EnergyItemInfo& info);
};

}  // namespace economy
