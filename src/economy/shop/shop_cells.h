#pragma once

#include <memory>

#include "economy/purchases/iap_data.h"
#include "economy/shop/free_pack_claims.h"
#include "ui/widgets.h"

/// The cells of the shop. Each is made for one product, and made anew when that changes.
namespace economy {

constexpr engine::Vec2 PackCell{320, 292}, FreePackCell{492, 128}, OfferCell{1008, 372},
    MultiOfferCell{1008, 620};

/// A pack of gems or energy for money.
ui::ScaleButton& AddPackCell(engine::Node& parent, engine::Vec2 position,
                             const std::shared_ptr<IAPShopProductData>& pack);

/// A pack that is free, or paid with an ad, a few times a day.
class FreeGemPack : public engine::Component {
  public:
    FreeGemPack(std::shared_ptr<IAPFreePackData> pack, bool isRewarded)
        : _freePackData(std::move(pack)),
          _isRewarded(isRewarded),
          _claims(_freePackData->Id, _freePackData->SegmentsPerDay) {}
    void Click();

  protected:
    void OnCreated() override;

  private:
    void AvailableStatus();

    std::shared_ptr<IAPFreePackData> _freePackData;
    bool _isRewarded;
    FreePackClaims _claims;
    engine::Ref<engine::Node> _button, _timer, _trigger;
    engine::Ref<engine::Label> _timerText;
};

/// An offer with its rewards, its time and its price; a tap anywhere on it buys.
engine::Node& AddOfferCell(engine::Node& parent, engine::Vec2 position,
                           const std::shared_ptr<IAPOfferData>& offer);
/// The same for ad-free time, with its number of days.
engine::Node& AddNoAdsCell(engine::Node& parent, engine::Vec2 position,
                           const std::shared_ptr<IAPNewNoAdsOfferData>& offer);
/// A subscription, with the time for which it is paid.
void AddSubscriptionOffer(engine::Node& parent, engine::Vec2 position,
                          const std::shared_ptr<IAPOfferData>& offer);
/// Several packs of which one can be bought.
engine::Node& AddMultiOfferCell(engine::Node& parent, engine::Vec2 position,
                                const std::shared_ptr<IAPMultiOfferData>& offer);
/// Up to three of them side by side; the callback gets the product that was tapped.
void AddSubOffers(engine::Node& parent, engine::Vec2 position, engine::Vec2 room,
                  const IAPMultiOfferData& offer,
                  const std::function<void(const std::string& productId)>& buy);

}  // namespace economy
