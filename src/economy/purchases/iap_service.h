#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <typeinfo>
#include <vector>

#include "economy/rewards_service.h"
#include "engine/routine.h"
#include "engine/signal.h"
#include "frame/safe_routine_runner.h"
#include "platform/store.h"

namespace services {
class AnalyticsService;
}

namespace economy {

class IAPFreePackData;
class IAPOfferData;
class IAPPurchase;
class IAPShopProductData;
class OffersWrapper;
struct IAPDataConfig;
struct IAPProductsConfig;
struct RemoteOffersConfig;

/// The store. It handles one purchase at a time, from the check of the connection to the end of the overlay.
/// Everything that was paid for is granted exactly once: at once, or at the next load when the game was
/// closed in between.
class IAPService : public RewardsService {
  public:
    IAPService(MultiCurrencyStorage& currencies, EnergyService& energy, services::AnalyticsService& analytics,
               std::unique_ptr<platform::IStore> store);
    ~IAPService() override;

    /// Raised when offers and shops must update themselves.
    engine::Signal<> ONUpdateData;
    void UpdateData() { ONUpdateData.Raise(); }

    /// Call it at each load, with the present catalogue. It grants purchases that were paid but not yet
    /// granted. Without a catalogue the last one stays; without a calendar offers may start at any time.
    void Initialize(std::shared_ptr<const IAPDataConfig> iapDataConfig,
                    std::shared_ptr<const IAPProductsConfig> iapProductsConfig,
                    std::shared_ptr<const RemoteOffersConfig> remoteOffersConfig = {});
    bool IsInitialized() const { return _isInitialized; }

    template <class T>
    using List = std::vector<std::shared_ptr<T>>;
    List<IAPShopProductData> GetProducts() const;
    List<IAPShopProductData> GetEnergyPacks() const;
    /// Null when there is no free pack for this player.
    std::shared_ptr<IAPFreePackData> FreePackData() const;
    std::shared_ptr<IAPFreePackData> RewardedPackData() const;

    std::string GetPriceText(const std::string& productId) const;
    float GetPriceValue(const std::string& productId) const;
    /// The seconds left of a subscription; none when the player has no subscription to the product.
    std::optional<double> SubscriptionLeft(const std::string& productId) const;

    /// Does nothing while another purchase is under way.
    void TryBuy(std::shared_ptr<IAPPurchase> purchaseData);
    /// Buys a product that no catalogue lists. The caller grants it in the fast callback, which is called as
    /// soon as the store has answered. The other callback is called when the overlay has closed. Both are
    /// always called.
    using Callback = std::function<void(bool isComplete)>;
    void TryBuy(const std::string& productId, Callback isFastCompleteCallback, Callback isCompleteCallback,
                const Payouts& payouts = {});
    /// For such a product after a new start: none unless it was paid for but never granted, because the game
    /// was closed in between. From now on it counts as granted, so grant it at once, and show it on the
    /// board. Returns the payouts that the player saw at the tap; they are empty when nobody has told them.
    std::optional<Payouts> TakeUnfinished(const std::string& productId);
    /// Rewards that were granted when the player could not see them: the board shows them as soon as nothing
    /// lies over it, if need be after the next start. Call it together with what grants them.
    void ShowOnBoard(const Payouts& granted);
    /// Grants rewards that come unasked, such as those of a week that is over. No open window shows them;
    /// only the board does.
    void GrantOnBoard(const Payouts& payouts, const std::string& incomePlacement = "");
    bool IsBusy() const { return _isCheckInternetConnectionActive || _isPurchaseProcessActive; }
    /// Takes over the account's purchases, such as ad-free time.
    void RestorePurchases();
    /// Called before every purchase. It tells the player when there is no connection.
    std::function<void(std::function<void(bool)>)> CheckConnection = [](const auto& result) { result(true); };

    /// Offers are named by the moments of play at which they start and show themselves.
    void ActivateOffersByPlacement(const std::string& activationPlacement);
    /// Whether an offer's pop-up was shown.
    bool CheckPopUpTrigger(const std::string& placement);
    bool TryShowManyPopUps(const std::string& placement);
    /// Both at once, as most callers need it.
    bool TriggerOffers(const std::string& placement) {
        ActivateOffersByPlacement(placement);
        return CheckPopUpTrigger(placement);
    }
    /// The same when the player comes to a board and has not asked for an offer: the pop-up waits for its
    /// turn among all windows that open by themselves.
    void TriggerOffersOnArrival(const std::string& placement);
    List<IAPOfferData> GetAllActiveOffers() const;
    /// The catalogue of the present load; null before the first.
    const std::shared_ptr<const IAPDataConfig>& Catalogue() const { return _iapDataConfig; }
    /// The offers of exactly this class.
    template <class T, class Offer = IAPOfferData>
    List<T> GetActiveOffers() const {
        List<T> active;
        for (const std::shared_ptr<Offer>& offer : GetAllActiveOffers())
            if (typeid(*offer) == typeid(T)) active.push_back(std::static_pointer_cast<T>(offer));
        return active;
    }
    /// For testers: starts all offers.
    void ActivateAllOffers();

  private:
    /// The offer as the player saw it at the tap. It is charged and granted in this form, even if the offer
    /// changes meanwhile.
    struct Request {
        std::shared_ptr<IAPPurchase> Purchase;
        std::string ProductId;
        Payouts Shown;
        Callback ModelCallback, ViewCallback;
        bool IsGrantedByCaller = false;
    };
    void Check(Request request);
    engine::Routine Buy(Request request);
    void Complete(const platform::IStore::Purchase& paid, const Request& request);
    engine::Routine FinishGiven();
    void Restore();
    void ShowUnseen();
    std::shared_ptr<IAPPurchase> Match(const std::string& productId) const;
    bool StartPurchase(const Request& request);
    bool IsUnderWay(const platform::IStore::Purchase& paid) const;
    std::vector<platform::IStore::Purchase> NotGiven() const;

    services::AnalyticsService& _analytics;
    std::unique_ptr<platform::IStore> _store;
    std::vector<engine::Connection> _answers;
    std::shared_ptr<const IAPDataConfig> _iapDataConfig;
    std::shared_ptr<const IAPProductsConfig> _iapProductsConfig;
    std::unique_ptr<OffersWrapper> _offers;

    engine::RoutineHandle _purchaseRoutine;
    frame::SafeRoutineRunner _finishing;
    bool _isInitialized = false;
    bool _isCheckInternetConnectionActive = false, _isPurchaseProcessActive = false;
    bool _isAnswered = false, _isOverlayShown = false;
    std::string _productUnderWay;
    std::vector<std::string> _olderPurchases;         ///< Those already unfinished when this one began.
    std::optional<platform::IStore::Purchase> _paid;  ///< The store's good answer.
};
/// The service is registered under this name.
using IIAPService = IAPService;

}  // namespace economy
