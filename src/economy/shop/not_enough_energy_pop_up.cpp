#include "economy/shop/not_enough_energy_pop_up.h"

#include <fmt/format.h>

#include <algorithm>

#include "config/general_params.h"
#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "economy/currency/currency_storage.h"
#include "economy/paying.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards/reward_pictures.h"
#include "economy/shop/shop_cells.h"
#include "economy/shop/shop_view.h"
#include "engine/enum_values.h"
#include "engine/layout.h"
#include "engine/utf8.h"
#include "frame/audio_service.h"
#include "services/ads/ad_service.h"
#include "services/analytics/analytics_service.h"
#include "ui/ads.h"
#include "ui/price.h"

namespace economy {

using namespace engine;
using frame::Service;
namespace Placements = config::AttributePlacementNames;

namespace {

constexpr Vec2 ButtonSize{360, 138};

CurrencyRepository& Gems() {
    return Service<IMultiCurrencyStorage>().Get(CurrencyType::Hard);
}

std::vector<int> OrOne(std::vector<int> list, int value) {
    return list.empty() ? std::vector{value} : std::move(list);
}

}  // namespace

void NotEnoughEnergyPopUp::Build() {
    Window("Out of energy!", ui::Theme::Coral);
    _pictures = {Picture("energy", {0, 160}, 330, ui::Bob()),
                 Picture("energy", {-190, 100}, 150, ui::Swing()),
                 Picture("energy", {190, 100}, 150, ui::Swing(-6))};
    _message = Text("", {0, -110});

    Node& offers = Sheet().AddChild("Offers", Place::Center({0, -320}, {800, ButtonSize.y}));
    offers.Add<Layout>(Layout::Options{.axis = Axis::Horizontal, .spacing = 40});
    const Placement place = Place::Center({}, ButtonSize);
    _getEnergyForFree = AddOffer(ui::AddButton(
        offers, place, ui::Theme::Green, "Free", [this] { TakeForFree(); }, "gift"));
    _buyEnergy =
        AddOffer(ui::Priced(ui::AddButton(offers, place, ui::Theme::Green, "", [this] { BuyForGems(); })));
    _price = ui::AddText(_buyEnergy.button->GetNode(), "", Place::Fill(24, 8, 24, 0), ui::Theme::OnCandy());
    _getEnergyFree = AddOffer(ui::AddRewardedButton(offers, place, "Free", [this] { WatchForEnergy(); }));
    _limitAmountText = ui::AddText(_getEnergyFree.button->GetNode(), "",
                                   Place::Center({0, -ButtonSize.y / 2 - 34}, {ButtonSize.x, 48}),
                                   ui::Theme::Text(ui::Theme::Small));
    _extraOffer = Sheet().AddChild("ExtraOffer", Place::Center({0, -720}, OfferCell));
    _extraOffer->SetScale(0.9f);
    Keep(Service<IIAPService>().ONUpdateData.Subscribe([this] {
        if (IsOpen()) RefreshExtraOffer();
    }));
}

void NotEnoughEnergyPopUp::OnEnabled() {
    Run(Watch());
    // This pop-up shows its own purchases, and the shop those of the shop.
    _purchaseComplete = Rewards().ONPurchaseComplete.Subscribe([this](const Payouts& payouts) {
        auto& popUps = Service<frame::IPopUpService>();
        if (popUps.GetPopUp<ShopView>().IsOpen()) return;
        _isEnergyPurchased = true;
        HidePopUp();
        RewardsPopUp().ShowPayouts(false, "", payouts);
    });
}

void NotEnoughEnergyPopUp::RefreshExtraOffer() {
    _extraOffer->DestroyChildren();
    // These offers bring the main board's energy.
    if (_energyType != EnergyType::Base) return;
    const auto params = config::GetConfig<config::GeneralParams>();
    if (!params->IsExtraOfferEnabled || Gems().IsEnough(params->CountHardForHideExtraOffer)) return;
    auto& iap = Service<IIAPService>();
    const auto offers = iap.GetActiveOffers<IAPOfferData>();
    auto dearest = std::ranges::max_element(
        offers, {}, [&iap](const auto& offer) { return iap.GetPriceValue(offer->ProductId); });
    if (dearest != offers.end()) AddOfferCell(*_extraOffer, {0, 0}, *dearest);
}

NotEnoughEnergyPopUp::Offer NotEnoughEnergyPopUp::AddOffer(ui::ScaleButton& button) {
    return {button,
            RewardExample::Build(button.GetNode(), Place::Center({0, ButtonSize.y / 2 + 8}, {170, 58}))};
}

void NotEnoughEnergyPopUp::Offer::SetAmount(const IAPPayout& payout) const {
    amount->Initialize(Rewards().GetSprite(payout), payout.Amount);
}

// --- Showing ---

void NotEnoughEnergyPopUp::ShowPopUp(economy::EnergyType energyType, bool isNotEnoughEnergyTrigger) {
    _energyType = energyType;
    _isNotEnoughEnergyTriggered = isNotEnoughEnergyTrigger || (IsOpen() && _isNotEnoughEnergyTriggered);
    ShowPopUp();
}

void NotEnoughEnergyPopUp::ShowPopUp() {
    if (Service<IEnergyService>().IsFull(_energyType)) return;
    Serve(_energyType);
    _isEnergyPurchased = false;
    RefreshView();
    RefreshExtraOffer();
    WindowPopUp::ShowPopUp();
}

void NotEnoughEnergyPopUp::Serve(economy::EnergyType energyType) {
    _data = config::GetConfig<NotEnoughEnergyConfig>()->GetData(energyType);
    const std::string type = engine::ToText(energyType);
    _buyEnergyHardPrice.emplace(OrOne(_data.EnergyPriceForSoftList, 60), type);
    _energyCountForRewardVideo.emplace(OrOne(_data.EnergyCountForReward, _data.RewardEnergy),
                                       "energy_count_for_reward_" + type);
    _buyEnergyRewardedAdLimit.emplace(type, [this] {
        const auto& limit = _data.EnergyRewardedAdLimitData;
        return limit.IsEnabled ? limit.GetCurrentLimit().Limit : -1;
    });
    const Sprite picture = AsSticker(Rewards().GetSprite(EnergyPayout(1)));
    for (auto& shown : _pictures) shown->SetSprite(picture);
}

void NotEnoughEnergyPopUp::RefreshView() {
    const int price = _buyEnergyHardPrice->GetValue();
    _price->SetText(fmt::format("<sprite=hard_curr> {}", price));
    _buyEnergy.SetAmount(EnergyPayout(_data.EnergyCountForSoft));
    _getEnergyForFree.SetAmount(EnergyPayout(_data.EnergyCountForSoft));
    _getEnergyFree.SetAmount(EnergyPayout(_energyCountForRewardVideo->GetValue()));

    const bool isFree = _data.IsFreeRefillEnabled && _energyBuyingCount == 0;
    _getEnergyForFree.Show(isFree);
    _buyEnergy.Show(!isFree && _data.IsGemRefillEnabled);

    const auto& limit = *_buyEnergyRewardedAdLimit;
    const bool isAvailable = limit.IsUnlimited() || limit.IsAvailable();
    const bool areGemsPreferred =
        _data.IsGemRefillEnabled && _data.IsRewardButtonDeactivateIfEnough && Gems().IsEnough(price);
    const bool isRewardOn =
        Service<services::IAdService>().IsRewardOn(services::AdRewardPlacement::not_enough_energy);
    _getEnergyFree.Show(isRewardOn && limit.IsEnabled() && !isFree && !areGemsPreferred &&
                        (isAvailable || !_data.HideRewardedOfferWhenLimitReached));
    _getEnergyFree.button->SetInteractable(isAvailable);
    _getEnergyFree.amount->GetNode().SetActive(isAvailable);
    _limitAmountText->GetNode().SetActive(!limit.IsUnlimited());
    RefreshTimes();
}

void NotEnoughEnergyPopUp::RefreshTimes() {
    // Energy comes back while the window is open.
    const auto& energy = Service<IEnergyService>();
    SetTitle(energy.GetEnergy(_energyType) <= 0 ? "Out of energy!" : "More energy?");
    const int next = int(energy.GetSecondsUntilAddEnergy(_energyType));
    _message->SetText(energy.IsFull(_energyType)
                          ? "All your energy is back.\nTake more and merge even longer!"
                          : fmt::format("Refill now and keep merging,\nor wait "
                                        "<color=#fa5f50>{:02}:{:02}</color> for the next one.",
                                        next / 60, next % 60));
    const auto& limit = *_buyEnergyRewardedAdLimit;
    _limitAmountText->SetText(
        limit.IsAvailable()
            ? fmt::format("{}/{}", limit.IncreaseCount(), limit.LimitCount())
            : frame::TimeUtils::DisplayTimeWithSymbols(
                  frame::TimeUtils::GetResetGameBalanceTimeSave().Date() - frame::TimeUtils::Now()));
}

Routine NotEnoughEnergyPopUp::Watch() {
    const auto& limit = *_buyEnergyRewardedAdLimit;
    for (int views = limit.IncreaseCount(), count = limit.LimitCount();;) {
        co_await Seconds(1);
        if (views == limit.IncreaseCount() && count == limit.LimitCount()) {
            RefreshTimes();
            continue;
        }
        // Another day has begun.
        views = limit.IncreaseCount();
        count = limit.LimitCount();
        RefreshView();
        OnRefresh.Raise();
    }
}

Node* NotEnoughEnergyPopUp::GetTutorButtonTransform() const {
    for (const Offer* offer : {&_getEnergyForFree, &_buyEnergy, &_getEnergyFree})
        if (offer->IsShown() && offer->button->IsInteractable()) return &offer->button->GetNode();
    return nullptr;
}

// --- Refilling ---

void NotEnoughEnergyPopUp::BuyForGems() {
    const int price = _buyEnergyHardPrice->GetValue();
    if (!Gems().IsEnough(price)) {
        HidePopUp();
        return OnNotEnough.Raise();
    }
    economy::BuyForGems(price, CurrencyPlacements::BuyEnergyPlace, {EnergyPayout(_data.EnergyCountForSoft)});
    _buyEnergyHardPrice->Increase();
    EnergyBought();
}

void NotEnoughEnergyPopUp::OfferGemsIn(Component& scene) {
    auto& popUp = Service<frame::IPopUpService>().GetPopUp<NotEnoughEnergyPopUp>();
    scene.Keep(popUp.OnNotEnough.Subscribe([] {
        TellTooFewGems();
        OfferGems();
    }));
}

void NotEnoughEnergyPopUp::TakeForFree() {
    Rewards().HandlePayouts({EnergyPayout(_data.EnergyCountForSoft)});
    EnergyBought();
}

void NotEnoughEnergyPopUp::WatchForEnergy() {
    const auto& limit = *_buyEnergyRewardedAdLimit;
    if (!limit.IsUnlimited() && !limit.IsAvailable()) {
        RefreshView();
        return OnRefresh.Raise();
    }
    const IAPPayout energy = EnergyPayout(_energyCountForRewardVideo->GetValue());
    WatchAdFor(services::AdRewardPlacement::not_enough_energy, {energy}, [this, energy] {
        _buyEnergyRewardedAdLimit->Increase();
        _energyCountForRewardVideo->Increase();
        EnergyBought();
        // The reward may come after the player has closed the window, which would have shown it.
        const bool isShown = IsOpen() || Service<frame::IPopUpService>().GetPopUp<ShopView>().IsOpen();
        if (!isShown) RewardsPopUp().Show(false, {energy});
    });
}

void NotEnoughEnergyPopUp::EnergyBought() {
    Service<frame::IAudioService>().PlaySound(frame::KindOfSound::EnergyChange);
    OnEnergyBuy.Raise();
    _energyBuyingCount += 1;
    if (_energyBuyingCount != 1) return;
    auto& analytics = services::Analytics();
    analytics.SendTutorMissionEnd(services::TutorStep::click_buy_energy);
    analytics.SendTutorMissionStart(services::TutorStep::energy_merge);
}

IAPPayout NotEnoughEnergyPopUp::EnergyPayout(int amount) const {
    using enum IAPPayoutType;
    constexpr IAPPayoutType types[] = {energy, energy_blue, energy_special};
    return {types[size_t(_energyType)], amount};
}

// --- Closing ---

void NotEnoughEnergyPopUp::PopUpClose() {
    WindowPopUp::PopUpClose();
    // A player who needed energy and could not pay for it may like an offer.
    if (std::exchange(_isNotEnoughEnergyTriggered, false) && !_isEnergyPurchased &&
        !Gems().IsEnough(_buyEnergyHardPrice->GetValue()))
        OfferInBreak(WithEnergyType(Placements::NotEnoughEnergyPost));
    ui::TryBreakForAd(WithEnergyType(Placements::NotEnoughEnergyCloseInter));
}

std::string NotEnoughEnergyPopUp::WithEnergyType(const char* placement) const {
    return engine::Utf8::LowerCase(fmt::format("{}_{}", placement, engine::ToText(_energyType)));
}

}  // namespace economy
