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
/// The window is made anew for each offer: a class says what stands in it.
class OfferPopUp : public ui::WindowPopUp {
  public:
    OfferPopUp() : WindowPopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    void Show(std::shared_ptr<IAPOfferData> data, const std::string& placement);
    void HidePopUp() override;

  protected:
    virtual void Compose(const IAPOfferData& offer) = 0;
    /// What can be bought in it: one product, or several.
    struct Item {
        std::string ProductId, Name, UiName;
    };
    virtual std::vector<Item> Items(const IAPOfferData& offer) const;

    /// The window in the offer's colours, with its sale and its time.
    void OfferWindow(const IAPOfferData& offer, const std::string& title, engine::Vec2 size);
    void AddPurchaseButton(const IAPOfferData& offer, float y);
    /// Of an offer with several products, the one that was chosen.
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

/// Rewards in a window: the usual offer, and any of a live event.
class SingleOfferPopUp : public OfferPopUp {
  protected:
    void Compose(const IAPOfferData& offer) override;
};
/// The double game mode, which is told rather than shown.
class BoostOfferPopUp : public OfferPopUp {
  protected:
    void Compose(const IAPOfferData& offer) override;
};
class MultiOfferPopUp : public OfferPopUp {
  protected:
    void Compose(const IAPOfferData& offer) override;
    std::vector<Item> Items(const IAPOfferData& offer) const override;
};
/// So many days without ads.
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
