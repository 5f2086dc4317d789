#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "config/condition.h"
#include "economy/iap_payout.h"
#include "engine/math.h"
#include "engine/sprite.h"
#include "frame/time_save.h"

namespace frame {
class IExtendableDurationEvent;
class PopUp;
}  // namespace frame

namespace economy {

/// The badge on a product.
enum class IAPMarkType { None, Hot, Best, New };

/// A product of the platform's store.
struct IAPProductGP {
    std::string Id;
    int RefId = 0;         ///< The id in the purchase history, for products that no catalogue lists.
    float PriceGross = 0;  ///< In US dollars; shown while the store has no price of its own.
    bool IsConsumable = false;
    RECORD(Id, RefId, PriceGross, IsConsumable)
};

struct IAPProductsConfig {
    static constexpr char ConfigKey[] = "IAPProductsConfig";
    std::vector<IAPProductGP> Products;
    RECORD(Products)

    /// Null for a product that is not in the list.
    const IAPProductGP* Find(const std::string& productId) const;
};

/// Something that can be bought for money: a product of the store, and its rewards.
class IAPPurchase {
  public:
    virtual ~IAPPurchase() = default;

    int Id = 0;             ///< The id in the purchase history.
    std::string ProductId;  ///< The id in the store.
    RECORD(Id, ProductId)

    /// The name for the log.
    virtual std::string ProductName() const { return "unknown"; }
    virtual Payouts GetPayouts() const { return {}; }
    /// Records that the player has bought this.
    virtual void Bought(float price);
};

/// A pack of gems or energy in the shop.
class IAPShopProductData : public IAPPurchase {
  public:
    std::string Skin;
    IAPPayout Payout;
    IAPMarkType MarkType = IAPMarkType::None;
    RECORD_OF(IAPPurchase, Skin, Payout, MarkType)

    std::string ProductName() const override { return "pack_" + std::to_string(Id); }
    Payouts GetPayouts() const override { return {Payout}; }
};

struct EnergyPacksWrapper {
    bool _isEnable = true;
    std::vector<std::shared_ptr<IAPShopProductData>> _products;
    RECORD(_isEnable, _products)

    std::vector<std::shared_ptr<IAPShopProductData>> GetPacks() const {
        return _isEnable ? _products : decltype(_products){};
    }
};

/// A gem pack that costs no money, in the present form for the player's segment.
class IAPFreePackData : public IAPShopProductData {
  public:
    std::string IconName;
    int SegmentsPerDay = 1;
};

struct IAPFreePackSettings {
    bool IsEnabled = true;
    IAPPayoutType PayoutType = IAPPayoutType::hard_curr;
    std::string IconName;
    int Amount = 0;
    int SegmentsPerDay = 1;
    RECORD(IsEnabled, PayoutType, IconName, Amount, SegmentsPerDay)
    USABLE(Cut(Amount, 0, IAPPayout::Most(PayoutType)), AsCount(SegmentsPerDay))
};

struct IAPFreePackPreset {
    config::ConditionWrapper Condition = "true";
    IAPFreePackSettings Preset;
    RECORD(Condition, Preset)
};

struct IAPFreePackConfiguration {
    int Id = 0;
    std::string ProductId, Skin, PayoutId;
    IAPMarkType MarkType = IAPMarkType::None;
    std::vector<IAPFreePackPreset> Presets;
    RECORD(Id, ProductId, Skin, PayoutId, MarkType, Presets)

    /// The first preset whose condition holds decides, even if it contains no pack.
    std::shared_ptr<IAPFreePackData> GetData() const;
};

struct FreePacksWrapper {
    IAPFreePackConfiguration _free, _rewarded;
    RECORD(_free, _rewarded)
};

/// An offer that runs for some time. Only its start is stored; its state follows from that and the clock.
class IAPOfferData : public IAPPurchase, public std::enable_shared_from_this<IAPOfferData> {
  public:
    std::string Skin;  ///< Names its pictures.
    engine::Color Main{0, 0, 0, 0}, Second{0, 0, 0, 0}, Shadow{0, 0, 0, 0};
    std::string BgEffectSkin;
    std::string Title, Description;
    int Duration = 0;  ///< Seconds; without one the offer runs until its conditions end it.
    int Delay = 0;     ///< Seconds from the offer's end until it may start again; 0: it never does.
    float Discount = 0;
    bool Disabled = false;
    std::string ActivationPlacement;  ///< Where the offer may start, in one text; empty: everywhere.
    config::ConditionWrapper ShowAttribute = config::ConditionWrapper::None();
    config::ConditionWrapper ActivationAttribute = config::ConditionWrapper::None();
    Payouts Payout;
    IAPMarkType MarkType = IAPMarkType::None;
    RECORD_OF(IAPPurchase, Skin, Main, Second, Shadow, BgEffectSkin, Title, Description, Duration, Delay,
              Discount, Disabled, ActivationPlacement, ShowAttribute, ActivationAttribute, Payout, MarkType)
    USABLE(AsDuration(Duration), AsDuration(Delay), Cut(Discount, 0, 1))

    std::string ProductName() const override { return "offer_" + std::to_string(Id); }
    Payouts GetPayouts() const override { return Payout; }
    /// Ends the offer.
    void Bought(float price) override;

    virtual bool IsActive() { return IsRunning(); }
    /// Whether the offer is sold no more, though a view of it may still be open. Others are sold until their
    /// view has closed.
    virtual bool IsWithdrawn() { return false; }
    /// Starts the offer if it may start at this placement, which is in lower case.
    void TryActivate(const std::string& placement);
    void EnableOffer();
    void DisableOffer();
    /// Whether the player may have the offer. An offer without duration ends with its conditions, and starts
    /// anew when they hold again.
    bool IsAttributeSucceeded();
    bool IsCanShowPopUp();
    double EndTime() const;
    int SecondsUntilEndTime() const;
    /// Call it when the offer is seen to be over: every view of offers then updates itself.
    void TimeLeft() const;
    /// Shows the offer in the pop-up for its class.
    virtual frame::PopUp& ShowPopUp(const std::string& showPlacement);

    engine::Sprite IconSprite() const;
    engine::Sprite PopUpOfferBgSprite() const;
    engine::Sprite MiniIconSprite() const;
    engine::Sprite BgEffectSprite() const;

  protected:
    bool IsRunning() const;
    virtual bool IsInternalShowCondition() const { return true; }
    virtual bool IsInternalActivationCondition() const { return true; }
    frame::SavedTimeSaveWrapper SavedStartTime() const;
};

/// An offer that can be switched off while it runs.
class IAPNewOfferData : public IAPOfferData {
  public:
    bool IsActive() override { return !Disabled && IsRunning(); }
};

/// An offer that ends as soon as its condition no longer holds.
class IAPEventOfferData : public IAPOfferData {
  public:
    bool IsActive() override { return IsAttributeSucceeded() && IsRunning(); }
    bool IsWithdrawn() override { return !IsActive(); }
};
class IAPEventSpecialOfferData : public IAPEventOfferData {};
/// One step of the time-extension offer.
class ExtensionOfferParameters : public IAPPurchase {
  public:
    int AddEventTimeSeconds = 0;
    economy::Payouts Payouts;
    bool IsGem = false;  ///< Paid with gems instead of money.
    int Amount = 0;      ///< Gems.
    std::string IconPricePath;
    RECORD_OF(IAPPurchase, AddEventTimeSeconds, Payouts, IsGem, Amount, IconPricePath)
    USABLE(AsDuration(AddEventTimeSeconds), AsPrice(Amount))
};

/// Sells more time for a running event when little time is left and the player has some progress in it. Each
/// purchase leads to the next of the parameters.
class EventTimeExtensionOfferData : public IAPEventOfferData {
  public:
    std::string EventId;  ///< The id of one run, or the name of an event that returns.
    std::vector<ExtensionOfferParameters> Parameters;
    int GapEventStateSeconds = 0;  ///< The seconds between two showings without a tap.
    float OfferTargetProgressCondition = 0.5f, OfferRemainingTimeThreshold = 43200;
    std::string BuyingDescription;  ///< The text after a purchase.
    RECORD_OF(IAPEventOfferData, EventId, Parameters, GapEventStateSeconds, OfferTargetProgressCondition,
              OfferRemainingTimeThreshold, BuyingDescription)

    /// The run that the offer extends now.
    std::string RunId() const;
    /// Called once a second: starts and shows the offer when its moment has come, but not again before a
    /// purchase.
    void Tick();
    /// Opens at once from the icon and at the game's start, otherwise only after the gap.
    frame::PopUp& ShowPopUp(const std::string& showPlacement) override;
    /// Whether the step before the next purchase can be had now.
    bool IsOnSale() const { return IsInternalActivationCondition(); }
    /// Grants the rewards of a step that was paid for, and its time to the run that it was sold for.
    void Give(const ExtensionOfferParameters& step, frame::IExtendableDurationEvent& event);
    /// The same for a purchase whose answer came only after the game was closed.
    void GiveUnfinished();
    /// Call it before the store is asked: GiveUnfinished gives this step, whatever the settings sell by then.
    void RememberSold(const ExtensionOfferParameters& step) const { SoldStep().SetValue(step); }
    /// Called when the offer's window has closed: a player who has bought time goes back to the event.
    void OnOfferClosedCallback();

  protected:
    bool IsInternalActivationCondition() const override;

  private:
    std::shared_ptr<frame::IExtendableDurationEvent> Event() const;
    frame::PopUp& ShowOffer(const std::string& placement);
    frame::SavedRecord<ExtensionOfferParameters> SoldStep() const;
    frame::SavedTimeSaveWrapper GapEnd() const;
    frame::SavedBoolWrapper IsShowed() const;
    frame::SavedIntWrapper PurchaseCount() const;
};

/// Ad-free time. Players who are free of ads for ever don't get this offer.
class IAPNoAdsOfferData : public IAPNewOfferData {
  public:
    bool IsActive() override;
};

class IAPInfinityNoAdsOfferData : public IAPNoAdsOfferData {
  public:
    frame::PopUp& ShowPopUp(const std::string& showPlacement) override;
};

class IAPNewNoAdsOfferData : public IAPNoAdsOfferData {
  public:
    engine::Color DescriptionBg{0, 0, 0, 0};
    RECORD_OF(IAPNewOfferData, DescriptionBg)
    frame::PopUp& ShowPopUp(const std::string& showPlacement) override;
};

struct IAPSubOfferData {
    std::string ProductId;
    Payouts Payout;
    IAPMarkType MarkType = IAPMarkType::None;
    RECORD(ProductId, Payout, MarkType)
};

/// Offers several products of the store, of which the player chooses one.
class IAPMultiOfferData : public IAPOfferData {
  public:
    std::string PetSkin;
    engine::Color PopUpOutlineColor{0, 0, 0, 0};
    std::vector<IAPSubOfferData> SubOffers;
    RECORD_OF(IAPOfferData, PetSkin, PopUpOutlineColor, SubOffers)

    std::string ProductName() const override { return "multi_offer_" + std::to_string(Id); }
    Payouts GetPayouts() const override;
    /// The chosen product, at first the first one; null when there are none.
    const IAPSubOfferData* SelectedOffer() const;
    /// False when the offer doesn't have this product; then nothing changes.
    bool TrySelectSubOffer(const std::string& productId);
    engine::Sprite PetSprite() const;
    frame::PopUp& ShowPopUp(const std::string& showPlacement) override;

  private:
    size_t _selected = 0;
};

/// Sells the double game mode. The board, which owns that mode, fills these in at start-up.
struct DoubleGameModePurchase {
    static inline std::function<bool()> IsPurchased = [] { return true; };
    static inline std::function<void()> SetPurchased = [] {};
    static inline std::function<void()> Reload = [] {};  ///< Called when the account's copy has arrived.
};
class IAPDoubleGameModeOfferData : public IAPNewOfferData {
  public:
    bool IsActive() override;
    Payouts GetPayouts() const override { return {}; }
    void Bought(float price) override;
    frame::PopUp& ShowPopUp(const std::string& showPlacement) override;

  protected:
    bool IsInternalShowCondition() const override { return false; }
};

struct EnergyItemInfo {
    economy::IAPPayout IAPPayout;
    int Price = 0;  ///< In gems.
    IAPMarkType MarkType = IAPMarkType::None;
    std::string Icon;
    RECORD(IAPPayout, Price, MarkType, Icon)
    USABLE(AsPrice(Price))
};
class IAPMultiEnergyOfferData : public IAPOfferData {
  public:
    std::vector<EnergyItemInfo> Infos;
    RECORD_OF(IAPOfferData, Infos)
    frame::PopUp& ShowPopUp(const std::string& showPlacement) override;
};

struct PopUpGapData {
    std::string Placement;
    int Seconds = 0;  ///< -1: no gap.
    RECORD(Placement, Seconds)
    USABLE(AsDuration(Seconds))
};

/// The catalogue of everything that is sold. Its items have state of their own, so views share them instead
/// of copying them.
struct IAPDataConfig {
    static constexpr char DocumentKey[] = "IAPDataConfig";
    template <class T>
    using List = std::vector<std::shared_ptr<T>>;

    int DelayToPopUp = 0;  ///< Seconds between two pop-ups with offers.
    std::vector<PopUpGapData> CustomPlacementPopUpGap;
    List<IAPShopProductData> ShopProducts;
    economy::EnergyPacksWrapper EnergyPacksWrapper;
    List<IAPEventOfferData> EventOffers;
    List<IAPEventSpecialOfferData> EventSpecialOffers;
    List<IAPOfferData> Offers;
    List<IAPMultiOfferData> MultiOffers;
    List<IAPNewNoAdsOfferData> NewNoAdsOffers;
    List<IAPInfinityNoAdsOfferData> InfinityNoAdsOffers;
    List<IAPDoubleGameModeOfferData> DoubleGameModeOffers;
    List<IAPMultiEnergyOfferData> MultiEnergyOfferDatas;
    List<economy::EventTimeExtensionOfferData> EventTimeExtensionOfferData;
    economy::FreePacksWrapper FreePacksWrapper;
    RECORD(DelayToPopUp, CustomPlacementPopUpGap, ShopProducts, EnergyPacksWrapper, EventOffers,
           EventSpecialOffers, Offers, MultiOffers, NewNoAdsOffers, InfinityNoAdsOffers, DoubleGameModeOffers,
           MultiEnergyOfferDatas, EventTimeExtensionOfferData, FreePacksWrapper)
    USABLE(AsDuration(DelayToPopUp))

    /// All offers, in the order in which they are always visited.
    List<IAPOfferData> AllOffers() const;
};

}  // namespace economy
