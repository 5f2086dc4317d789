/*
 * Takes a purchase from the tap to the granted goods. TryBuy settles which item is sold and which
 * payouts the player saw, Check asks for a connection, and the routine Buy starts the store's
 * purchase and waits for its answer. The store's signals only leave that answer in `_paid` and
 * `_isAnswered`, where Buy picks it up. Complete then grants the goods and stores the purchase's
 * number, and FinishGiven releases it at the store once this is saved. Restore and TakeUnfinished
 * lead payments left over from an earlier run through the same Complete, helped by the note that
 * Buy stored before it asked the store.
 */
#include "economy/purchases/iap_service.h"

#include <algorithm>

#include "config/player_attributes.h"
#include "economy/offers/offers.h"
#include "economy/offers/offers_schedule.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/price_format.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/process_views.h"
#include "engine/log.h"
#include "frame/popups/pop_up_service.h"
#include "frame/stored.h"
#include "frame/time_utils.h"
#include "services/ads/ads_constants.h"
#include "services/analytics/analytics_service.h"
#include "services/cloud/authenticator_service.h"
#include "services/cloud/remote_cloud_service.h"
#include "ui/turns.h"

namespace economy {

using engine::log::Guard;
namespace AttributeNames = config::AttributeNames;

namespace {

/// A product of the store that no catalogue lists, for example an event's.
class ProductPurchase : public IAPPurchase {
  public:
    ProductPurchase(int id, const std::string& productId, Payouts payouts) : _payouts(std::move(payouts)) {
        Id = id;
        ProductId = productId;
    }
    Payouts GetPayouts() const override { return _payouts; }

  private:
    Payouts _payouts;
};

// An empty callback is allowed, because the TryBuy that takes a purchase object sets none.
void Answer(const IAPService::Callback& callback, bool isComplete) {
    if (callback) Guard("Purchase callback", [&] { callback(isComplete); });
}

/// The store's numbers of purchases that were granted, though the store may not know it yet. They are stored
/// together with the granted goods, so that a game killed in between grants nothing twice.
const frame::SavedRecord<std::vector<std::string>> givenPurchases("iap_given_purchases");

/// Rewards that no board has shown yet. They are the player's already.
const frame::SavedRecord<Payouts> unseenRewards("iap_unseen_rewards");

/// What the player saw when a purchase began. The game may be killed behind the store's dialog, the store may
/// confirm the payment many starts later, and by then there may be another catalogue. So the note stays until
/// the store has answered.
struct ShownPurchase {
    // Restore takes 0 as "no number noted" and then does not search the offers by Id.
    int Id = 0;
    economy::Payouts Payouts;
    bool IsGrantedByCaller = false;
    RECORD(Id, Payouts, IsGrantedByCaller)
};
// The key holds the product's id, since that is what the store still reports for a payment after a
// new start.
frame::SavedRecord<ShownPurchase> NoteOf(const std::string& productId) {
    return frame::SavedRecord<ShownPurchase>("iap_shown_purchase_" + productId);
}

// The window stays for one second whatever the cloud does meanwhile. Its result tells whether the
// player is signed in, not whether the restoring worked.
engine::Routine ShowRestoring(bool isSignedIn) {
    auto& view = frame::Service<frame::IPopUpService>().ShowPopUp<LoadingProcessView>();
    co_await engine::Seconds(1);
    view.HidePopUp(isSignedIn, {});
}

// The attribute is kept as text, and std::stod throws if that text does not begin with a number.
double SecondsSinceLastPopUp() {
    return std::stod(config::GameAttributeValues::GetParameterValue(AttributeNames::Last_IAP_PopUp_Show));
}

void LogRestored(bool isRestored) {
    engine::log::Error("IIAPService purchases restored: {}", isRestored ? "True" : "False");
}

}  // namespace

// Both catalogues begin as empty objects, not as null, so the getters work before the first
// Initialize. The function given to the offers is true from the check of the connection until the
// overlay has closed, which is longer than IsBusy alone.
IAPService::IAPService(MultiCurrencyStorage& currencies, EnergyService& energy,
                       services::AnalyticsService& analytics, std::unique_ptr<platform::IStore> store)
    : RewardsService(currencies, energy),
      _analytics(analytics),
      _store(std::move(store)),
      _iapDataConfig(std::make_shared<IAPDataConfig>()),
      _iapProductsConfig(std::make_shared<IAPProductsConfig>()),
      _offers(std::make_unique<OffersWrapper>([this] { return IsBusy() || _isOverlayShown; })) {
    _answers.push_back(_store->PurchaseCompleted.Subscribe([this](const auto& purchase) {
        // A purchase that no request waits for stays with the store; the next load grants it.
        if (!IsUnderWay(purchase)) return;
        _paid = purchase;
        _isAnswered = true;
    }));
    // A failure sets the flag but leaves `_paid` empty, and Buy reads exactly that as a purchase
    // that did not happen.
    _answers.push_back(_store->PurchaseFailed.Subscribe([this](const std::string& productId) {
        if (productId == _productUnderWay) _isAnswered = true;
    }));
}

// Buy runs as a global routine and uses this object after its wait, so it must not go on when the
// service is gone.
IAPService::~IAPService() {
    _purchaseRoutine.Stop();
}

// The order matters: Restore looks up paid products in the catalogue, so the new one must be in
// place first. ShowUnseen comes last for rewards that an earlier run left unshown, even if Restore
// finds nothing to grant.
void IAPService::Initialize(std::shared_ptr<const IAPDataConfig> iapDataConfig,
                            std::shared_ptr<const IAPProductsConfig> iapProductsConfig,
                            std::shared_ptr<const RemoteOffersConfig> remoteOffersConfig) {
    if (iapDataConfig) _iapDataConfig = std::move(iapDataConfig);
    _iapProductsConfig = std::move(iapProductsConfig);
    _offers->Initialize(_iapDataConfig, std::move(remoteOffersConfig));
    _isInitialized = true;
    // The code is fetched when a price is first written, not here. The first listed product stands
    // for the whole store; an empty list, an unknown product or an empty code gives "USD".
    IAPConstants::Initialize([this]() -> std::string {
        if (_iapProductsConfig->Products.empty()) return "USD";
        auto product = _store->GetProduct(_iapProductsConfig->Products[0].Id);
        return product && !product->IsoCurrencyCode.empty() ? product->IsoCurrencyCode : "USD";
    });
    Restore();
    ShowUnseen();
}

IAPService::List<IAPShopProductData> IAPService::GetProducts() const {
    return _iapDataConfig->ShopProducts;
}

IAPService::List<IAPShopProductData> IAPService::GetEnergyPacks() const {
    return _iapDataConfig->EnergyPacksWrapper.GetPacks();
}

std::shared_ptr<IAPFreePackData> IAPService::FreePackData() const {
    return _iapDataConfig->FreePacksWrapper._free.GetData();
}

std::shared_ptr<IAPFreePackData> IAPService::RewardedPackData() const {
    return _iapDataConfig->FreePacksWrapper._rewarded.GetData();
}

// The store's own text wins, unless it is empty or "0". Then the listed price is written behind
// "USD ". A product that is not listed has no price text at all, even if the store knows it.
std::string IAPService::GetPriceText(const std::string& productId) const {
    const auto* listed = _iapProductsConfig->Find(productId);
    if (!listed) return "";
    auto product = _store->GetProduct(productId);
    if (product && !product->PriceText.empty() && product->PriceText != "0") return product->PriceText;
    return "USD " + config::ToAttributeText(listed->PriceGross);
}

// A store price of 0 counts as unknown and gives way to the listed one. The result is 0 only for
// an unlisted product or a listed price of 0.
float IAPService::GetPriceValue(const std::string& productId) const {
    const auto* listed = _iapProductsConfig->Find(productId);
    if (!listed) return 0;
    auto product = _store->GetProduct(productId);
    return product && product->Price != 0 ? float(product->Price) : listed->PriceGross;
}

std::optional<double> IAPService::SubscriptionLeft(const std::string& productId) const {
    return _store->SubscriptionLeft(productId);
}

// The caller's object is sold when no catalogue lists the product or when the listed item has the
// same Id. With another Id the catalogue's first item for that product is sold in its place.
void IAPService::TryBuy(std::shared_ptr<IAPPurchase> purchaseData) {
    if (IsBusy()) return;
    // A product may be in the catalogue twice: the first place counts.
    auto sold = Match(purchaseData->ProductId);
    // A new catalogue may have changed the rewards: the player gets those that were shown.
    if (!sold || sold->Id == purchaseData->Id) sold = std::move(purchaseData);
    // Payouts and product id are copied out first, because `sold` is moved into the request, and
    // the members of a braced list are evaluated from left to right.
    Payouts shown = sold->GetPayouts();
    std::string productId = sold->ProductId;
    Check({std::move(sold), std::move(productId), std::move(shown)});
}

// A refused call still answers both callbacks, at once and with false, so a caller can rely on
// them to leave its waiting state.
void IAPService::TryBuy(const std::string& productId, Callback isFastCompleteCallback,
                        Callback isCompleteCallback, const Payouts& payouts) {
    const auto* product = _iapProductsConfig->Find(productId);
    if (IsBusy() || !product) {
        Answer(isFastCompleteCallback, false);
        Answer(isCompleteCallback, false);
        return;
    }
    auto sold = Match(productId);
    // If a catalogue sells the product after all, its item and its payouts are used, the `payouts`
    // argument is ignored, and this service does the granting. Only otherwise is the grant left to
    // the caller's fast callback.
    const bool isGrantedByCaller = !sold;
    if (!sold) sold = std::make_shared<ProductPurchase>(product->RefId, productId, payouts);
    Payouts shown = sold->GetPayouts();
    Check({std::move(sold), productId, std::move(shown), std::move(isFastCompleteCallback),
           std::move(isCompleteCallback), isGrantedByCaller});
}

void IAPService::Check(Request request) {
    // Set before CheckConnection is called, as the callback may come at once; the default one
    // does. From here on IsBusy turns away a second tap.
    _isCheckInternetConnectionActive = true;
    // On a slow line the check takes seconds. The overlay shows that the tap was noticed, and keeps the
    // player from closing the offer.
    frame::Service<frame::IPopUpService>().ShowPopUp<PurchaseProcessView>();
    _isOverlayShown = true;
    CheckConnection([this, request = std::move(request)](bool isConnected) {
        _isCheckInternetConnectionActive = false;
        if (isConnected) {
            // Buy takes the request by value, so the routine owns a copy that outlives this
            // callback.
            _purchaseRoutine = engine::RunGlobal(Buy(request));
            return;
        }
        // The overlay's flag falls before ShowNext, so that the function given to the offers no
        // longer reports an open overlay when they look for their turn.
        _isOverlayShown = false;
        frame::Service<frame::IPopUpService>().GetPopUp<PurchaseProcessView>().HidePopUp();
        Answer(request.ModelCallback, false);
        Answer(request.ViewCallback, false);
        _offers->ShowNext();
    });
}

// When the store is not ready or the product is not listed, the wait is skipped. `_paid` then
// stays empty, and the rest runs as for a failed purchase, so callbacks, flags and overlay are
// handled in one place.
engine::Routine IAPService::Buy(Request request) {
    _isPurchaseProcessActive = true;
    // Cleared before the store is asked, so that an answer given while `_store->Buy` still runs is
    // not lost.
    _isAnswered = false;
    _productUnderWay = request.ProductId;
    _olderPurchases.clear();
    for (const auto& paid : _store->UnfinishedPurchases()) _olderPurchases.push_back(paid.Id);
    NoteOf(request.ProductId).SetValue({request.Purchase->Id, request.Shown, request.IsGrantedByCaller});
    const bool isReached = _store->IsInitialized();
    if (isReached && StartPurchase(request)) {
        auto isAnswered = [this] { return _isAnswered; };
        // The wait has no time limit. Only the two store signals set the flag, so the routine may
        // come here only after the store was really asked.
        co_await engine::Until(isAnswered);
    }

    bool isComplete = _paid.has_value();
    if (isComplete) Guard("Purchase", [&] { Complete(*_paid, request); });
    // The note goes after a bad answer too. If the store reports a payment for the product later,
    // Restore has to take the payouts from the catalogue.
    NoteOf(request.ProductId).Delete();
    // The fast callback runs while the service is still busy, so a TryBuy made inside it is
    // refused. There is no wait between Complete and this call, so a caller's own grant follows
    // the stored purchase number directly.
    Answer(request.ModelCallback, isComplete);
    _paid.reset();
    _isPurchaseProcessActive = false;

    auto& view = frame::Service<frame::IPopUpService>().GetPopUp<PurchaseProcessView>();
    // The closing window may call back after this routine has ended, so the lambda holds copies of
    // the payouts and of the callback and does not refer to the request.
    view.HidePopUp(isComplete,
                   [this, isReached, isComplete, payouts = request.Shown, callback = request.ViewCallback] {
                       _isOverlayShown = false;
                       Answer(callback, isComplete);
                       if (!isReached)
                           frame::Service<frame::IPopUpService>().ShowPopUp<InternetConnectionView>();
                       if (isComplete) {
                           ONPurchaseComplete.Raise(payouts);
                           ONUpdateData.Raise();
                       }
                       _offers->ShowNext();
                   });
}

// True means only that the store was asked. Whether the player paid comes later through the
// signals.
bool IAPService::StartPurchase(const Request& request) {
    if (!_iapProductsConfig->Find(request.ProductId)) {
        engine::log::Error("Store Product for {} not found", request.Purchase->ProductName());
        return false;
    }
    _store->Buy(request.ProductId);
    return true;
}

// The purchase's number tells a new payment from an old one of the same product. If "A" was
// already unfinished when Buy began, an answer with "A" is not taken for this purchase, and Buy
// goes on waiting for another number such as "B".
bool IAPService::IsUnderWay(const platform::IStore::Purchase& paid) const {
    return _isPurchaseProcessActive && paid.ProductId == _productUnderWay &&
           !std::ranges::count(_olderPurchases, paid.Id);
}

// Shop products come before energy packs, and those before offers, so the first listing of a
// product wins. Empty entries are skipped, and null means that no catalogue sells it.
std::shared_ptr<IAPPurchase> IAPService::Match(const std::string& productId) const {
    auto find = [&](const auto& list) -> std::shared_ptr<IAPPurchase> {
        for (const auto& purchase : list)
            if (purchase && purchase->ProductId == productId) return purchase;
        return nullptr;
    };
    if (auto found = find(GetProducts())) return found;
    if (auto found = find(GetEnergyPacks())) return found;
    return find(_iapDataConfig->AllOffers());
}

// The grant and the stored number must stay together without a wait between them. If the game
// could be saved in between, the next load would grant the goods again or not at all. NotGiven
// skips every number stored here.
void IAPService::Complete(const platform::IStore::Purchase& paid, const Request& request) {
    Guard("Purchase event", [&] {
        const auto product = _store->GetProduct(paid.ProductId);
        // The settings' own prices, which fill in for the store's, are in dollars.
        const bool isLocal = product && product->Price != 0 && !product->IsoCurrencyCode.empty();
        _analytics.SendIAPPurchase(
            paid.ProductId, {isLocal ? product->IsoCurrencyCode : "USD", GetPriceValue(paid.ProductId)},
            GetProductForAnalytic(request.Shown));
    });
    if (!request.IsGrantedByCaller) Grant(request.Shown, "");
    // The history gets the listed price and not the store's local one, so that its sums stay in
    // one currency. A product that has left the list is entered with 0.
    const auto* listed = _iapProductsConfig->Find(paid.ProductId);
    Guard("Purchase history", [&] { request.Purchase->Bought(listed ? listed->PriceGross : 0); });

    auto given = givenPurchases.Value();
    given.push_back(paid.Id);
    givenPurchases.SetValue(given);
    _finishing.Run([this] { return FinishGiven(); });
}

engine::Routine IAPService::FinishGiven() {
    // The store may forget a purchase only when what was granted for it has reached the disk.
    while (!givenPurchases.Value().empty()) {
        // Only the numbers in this copy are known to be saved after the wait. If `given` is {A}
        // and B is added meanwhile, A is finished and removed, and B stays for the next round of
        // the loop.
        const auto given = givenPurchases.Value();
        // Name the routine before the wait: GCC 12 destroys one that is made inside `co_await` twice.
        engine::Routine stored = frame::UntilStored();
        co_await std::move(stored);
        for (const auto& paid : _store->UnfinishedPurchases())
            if (std::ranges::count(given, paid.Id)) _store->Finish(paid);
        auto left = givenPurchases.Value();
        // Numbers that the store no longer lists go as well. That clears the list when the game
        // was closed after Finish but before this list was saved.
        std::erase_if(left, [&given](const auto& id) { return std::ranges::count(given, id); });
        givenPurchases.SetValue(left);
    }
}

// What is left was paid for but not granted. Purchases that were granted and merely wait for
// FinishGiven are taken out, or they would be granted twice.
std::vector<platform::IStore::Purchase> IAPService::NotGiven() const {
    auto purchases = _store->UnfinishedPurchases();
    std::erase_if(purchases, [this, given = givenPurchases.Value()](const auto& paid) {
        // Skip the purchase under way, which has its own routine.
        return IsUnderWay(paid) || std::ranges::count(given, paid.Id);
    });
    return purchases;
}

void IAPService::Restore() {
    for (const auto& paid : NotGiven()) {
        // This must come before Match, which compares the product id that each offer has at
        // present. The search ends at the first multi-offer that accepts the product.
        for (const auto& offer : _iapDataConfig->MultiOffers)
            if (offer && offer->TrySelectSubOffer(paid.ProductId)) break;
        // The note leads back to an offer that has changed. If offer 7 was tapped with product "a"
        // and now sells "b", Match finds nothing for "a", but the noted Id 7 still finds the
        // offer, and the noted payouts are granted.
        const ShownPurchase shown = NoteOf(paid.ProductId).Value();
        auto sold = Match(paid.ProductId);
        // The offer may have another product by now.
        if (!sold && !shown.IsGrantedByCaller && shown.Id != 0) {
            const auto offers = _iapDataConfig->AllOffers();
            const auto same =
                std::ranges::find(offers, shown.Id, [](const auto& offer) { return offer->Id; });
            if (same != offers.end()) sold = *same;
        }
        // Or it may be gone. What is more than its payouts waits until something sells it again.
        if (!sold && !shown.IsGrantedByCaller && !shown.Payouts.empty())
            sold = std::make_shared<ProductPurchase>(shown.Id, paid.ProductId, shown.Payouts);
        // The payment stays unfinished and its note stays stored, so the next load tries again.
        // Products whose caller does the granting end here too when no catalogue lists them;
        // TakeUnfinished collects those.
        if (!sold) {
            engine::log::Warning("Nothing sells {}, which was paid for", paid.ProductId);
            continue;
        }
        // What the player saw goes before what the item holds now. The copy must be made before
        // `sold` is moved into the request below.
        Payouts payouts = shown.Payouts.empty() ? sold->GetPayouts() : shown.Payouts;
        ShowOnBoard(payouts);
        Complete(paid, {std::move(sold), paid.ProductId, std::move(payouts)});
        NoteOf(paid.ProductId).Delete();
    }
    if (!givenPurchases.Value().empty()) _finishing.Run([this] { return FinishGiven(); });
}

// One call takes at most one purchase. Complete marks it as granted without granting anything, so
// a caller that drops the result loses the goods. Empty payouts still mean a payment was found;
// only nullopt means there was none.
std::optional<Payouts> IAPService::TakeUnfinished(const std::string& productId) {
    for (const auto& paid : NotGiven()) {
        if (paid.ProductId != productId) continue;
        const ShownPurchase shown = NoteOf(productId).Value();
        // What was paid for may have left the list.
        const auto* product = _iapProductsConfig->Find(productId);
        const int id = product ? product->RefId : shown.Id;
        Complete(paid, {.Purchase = std::make_shared<ProductPurchase>(id, productId, shown.Payouts),
                        .Shown = shown.Payouts,
                        .IsGrantedByCaller = true});
        NoteOf(productId).Delete();
        return shown.Payouts;
    }
    return std::nullopt;
}

void IAPService::ShowOnBoard(const Payouts& granted) {
    if (granted.empty()) return;
    // New rewards join those still waiting, so one window can show them all.
    Payouts unseen = unseenRewards.Value();
    unseen.insert(unseen.end(), granted.begin(), granted.end());
    unseenRewards.SetValue(MergePayouts(unseen));
    ShowUnseen();
}

void IAPService::ShowUnseen() {
    if (!unseenRewards.IsHasSaves()) return;
    ui::TellOnBoard("rewards", [] {
        // Read only when the board's turn has come, so rewards added since the call are shown too.
        const Payouts unseen = unseenRewards.Value();
        unseenRewards.Delete();
        RewardsPopUp().Show(false, unseen);
    });
}

void IAPService::GrantOnBoard(const Payouts& payouts, const std::string& incomePlacement) {
    Grant(payouts, incomePlacement);
    ShowOnBoard(payouts);
}

void IAPService::RestorePurchases() {
    bool isSignedIn = frame::Service<services::IAuthenticatorService>().IsAuthenticated();
    if (isSignedIn)
        frame::Service<services::IRemoteCloudService>().Initialize([](bool isOk) {
            // The ads settings below are set anew even when the cloud fails; only this reload
            // needs its data.
            if (isOk) DoubleGameModePurchase::Reload();
            services::AdsConstants::IsRestored = true;
            services::AdsConstants::Initialize();
            LogRestored(isOk);
        });
    else
        LogRestored(false);
    engine::RunGlobal(ShowRestoring(isSignedIn));
}

void IAPService::ActivateAllOffers() {
    _offers->ActivateAllOffers();
    ONUpdateData.Raise();
}

void IAPService::ActivateOffersByPlacement(const std::string& activationPlacement) {
    _offers->ActivateOffersByPlacement(activationPlacement);
    ONUpdateData.Raise();
}

bool IAPService::CheckPopUpTrigger(const std::string& placement) {
    frame::SavedStringWrapper(AttributeNames::IAP_PopUp_Placement) = placement;
    auto custom =
        std::ranges::find(_iapDataConfig->CustomPlacementPopUpGap, placement, &PopUpGapData::Placement);
    const bool isCustom = custom != _iapDataConfig->CustomPlacementPopUpGap.end();
    // A placement's own gap replaces the general one. With 30 seconds for this placement and 120
    // in general, an offer may show here 50 seconds after the last pop-up, but not at a placement
    // without its own gap.
    const int gap = isCustom ? custom->Seconds : _iapDataConfig->DelayToPopUp;
    if (SecondsSinceLastPopUp() < gap || !_offers->TryShowOfferPopUp(placement)) return false;
    // A gap of -1 lets the pop-up through however short the time since the last one, and showing
    // it does not start a new gap for the others.
    if (gap != -1) OffersWrapper::BeginGap();
    return true;
}

// Here the general delay counts even if the placement has a gap of its own.
bool IAPService::TryShowManyPopUps(const std::string& placement) {
    frame::SavedStringWrapper(AttributeNames::IAP_PopUp_Placement) = placement;
    return SecondsSinceLastPopUp() >= _iapDataConfig->DelayToPopUp && _offers->TryShowManyPopUps(placement);
}

// The offers start now, but the gap is checked only when the pop-up's turn comes. A window shown
// in between can therefore still hold it back.
void IAPService::TriggerOffersOnArrival(const std::string& placement) {
    ActivateOffersByPlacement(placement);
    ui::OfferOnArrival(placement, [this, placement] { return CheckPopUpTrigger(placement); });
}

IAPService::List<IAPOfferData> IAPService::GetAllActiveOffers() const {
    return _offers->GetAllActiveOffers();
}

}  // namespace economy
