#include "economy/offers/offer_pop_ups.h"

#include <algorithm>

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "economy/currency/currency_storage.h"
#include "economy/offers/offer_parts.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards/reward_pictures.h"
#include "economy/shop/shop_cells.h"
#include "economy/shop/shop_view.h"
#include "engine/tween.h"
#include "frame/audio_service.h"
#include "frame/popups/pop_up_service.h"
#include "ui/price.h"

namespace economy {

using namespace ui;
using frame::Service;
using services::UIAction;
namespace Place = engine::Place;

namespace {

constexpr float FadeDuration = 0.3f;

/// The offer's picture in front of its scenery.
void AddBanner(Node& parent, Vec2 position, Vec2 size, const IAPOfferData& offer,
               engine::Color outline = engine::White) {
    constexpr float Rim = 9;
    engine::PanelStyle style = Theme::Card();
    style.rimColor = outline;
    Node& frame = AddPanel(parent, Place::Center(position, size), style).GetNode();
    Node& window = frame.AddChild("Window", Place::Fill(Rim, Rim, Rim, Rim));
    window.Add<engine::Mask>(30);
    AddPicture(window, offer.PopUpOfferBgSprite(), {0, 0}, size).SetKeepShape(false);
    auto& rays = AddPicture(window, offer.BgEffectSprite(), {0, 0}, Vec2(size.x * 1.2f));
    rays.SetColor(engine::White.WithAlpha(0.5f));
    rays.GetNode().Add<IdleMotion>(Spin());
    AddPicture(frame, AsSticker(offer.IconSprite()), {0, 10}, Vec2(size.y - 30))
        .SetKeepShape()
        .GetNode()
        .Add<IdleMotion>(Bob());
}

template <class PopUp>
frame::PopUp& Show(const std::shared_ptr<IAPOfferData>& offer, const std::string& placement) {
    auto& popUp = Service<frame::IPopUpService>().GetPopUp<PopUp>();
    popUp.Show(offer, placement);
    return popUp;
}

}  // namespace

frame::PopUp& IAPOfferData::ShowPopUp(const std::string& showPlacement) {
    return Show<SingleOfferPopUp>(shared_from_this(), showPlacement);
}
frame::PopUp& IAPMultiOfferData::ShowPopUp(const std::string& showPlacement) {
    return Show<MultiOfferPopUp>(shared_from_this(), showPlacement);
}
frame::PopUp& IAPNewNoAdsOfferData::ShowPopUp(const std::string& showPlacement) {
    return Show<NoAdsOfferPopUp>(shared_from_this(), showPlacement);
}
frame::PopUp& IAPInfinityNoAdsOfferData::ShowPopUp(const std::string& showPlacement) {
    return Show<NoAdsInfinityOfferPopUp>(shared_from_this(), showPlacement);
}
frame::PopUp& IAPDoubleGameModeOfferData::ShowPopUp(const std::string& showPlacement) {
    return Show<BoostOfferPopUp>(shared_from_this(), showPlacement);
}
frame::PopUp& IAPMultiEnergyOfferData::ShowPopUp(const std::string&) {
    auto& popUp = Service<frame::IPopUpService>().GetPopUp<MultiEnergyOfferPopUp>();
    popUp.Show(std::static_pointer_cast<IAPMultiEnergyOfferData>(shared_from_this()));
    return popUp;
}

// --- Every offer for money ---

void OfferPopUp::Show(std::shared_ptr<IAPOfferData> data, const std::string& placement) {
    // Do this first, since the end of the last showing may bring the next one.
    Dismantle();
    _data = std::move(data);
    _placement = placement;
    _isPurchaseClicked = _isHiding = false;
    Compose(*_data);
    CloseButton()->GetNode().SetAlpha(0);
    CloseButton()->GetNode().SetInteractable(false);
    ShowPopUp();
    Run(ShowCloseButton());

    _impressionId = services::ImpressionId::Value();
    services::ImpressionId::Increment();
    SendProductViewed();
}

engine::Routine OfferPopUp::ShowCloseButton() {
    engine::Ref<ScaleButton> button = CloseButton();
    co_await engine::Seconds(config::GetConfig<config::GeneralParams>()->DelayUntilShowNoThanksButton);
    if (!button) co_return;
    button->GetNode().SetInteractable(true);
    engine::FadeTo(button->GetNode(), 1, FadeDuration).Play();
}

void OfferPopUp::HidePopUp() {
    if (std::exchange(_isHiding, true)) return;
    if (!_isPurchaseClicked) SendUIInteraction(UIAction::imp_closed);
    WindowPopUp::HidePopUp();
}

void OfferPopUp::PurchaseClick(const std::string& productId) {
    if (_isHiding) return;
    // The next offer may appear in this window before the purchase begins, so keep the one that was tapped.
    const auto offer = _data;
    if (offer->IsWithdrawn()) {
        HidePopUp();
        return offer->TimeLeft();
    }
    _isPurchaseClicked = true;
    SendUIInteraction(UIAction::item_clicked);
    if (auto* multi = dynamic_cast<IAPMultiOfferData*>(offer.get())) multi->TrySelectSubOffer(productId);
    OpenShop();
    Service<IIAPService>().TryBuy(offer);
    HidePopUp();
}

void OfferPopUp::OfferWindow(const IAPOfferData& offer, const std::string& title, Vec2 size) {
    Window(title, CandyOf(offer), size);
    const float top = size.y / 2 - 130;
    AddSale(Sheet(), {-size.x / 2 + 130, top}, offer);
    AddTimer(Sheet(), {0, top}, offer, [this] { HidePopUp(); });
}

void OfferPopUp::AddPurchaseButton(const IAPOfferData& offer, float y) {
    Priced(AddButton(Sheet(), Place::Center({0, y}, {480, 144}), Theme::Green,
                     Service<IIAPService>().GetPriceText(offer.ProductId), [this] { PurchaseClick(); }));
}

// --- What is told about it ---

std::vector<OfferPopUp::Item> OfferPopUp::Items(const IAPOfferData& offer) const {
    return {{offer.ProductId, offer.Title, offer.ProductName()}};
}

services::ImpressionAdditionalDataParameter OfferPopUp::Impression(const Item& item) const {
    return services::ImpressionAdditionalDataParameter()
        .AppendImpressionId(_impressionId)
        .AppendImpressionName(_data->ProductName())
        .AppendItemId(item.ProductId)
        .AppendItemName(item.Name)
        .AppendItemType(services::ItemType::iap)
        .AppendPlacementType(services::AnalyticPlacementType::popup)
        .AppendPlacement(_placement);
}

void OfferPopUp::SendProductViewed() const {
    for (const Item& item : Items(*_data))
        services::Analytics().SendProductViewed(item.ProductId, item.Name, Impression(item));
}

void OfferPopUp::SendUIInteraction(UIAction action) const {
    for (const Item& item : Items(*_data)) {
        const auto impression = Impression(item);
        services::Analytics().SendUIInteraction(action, item.UiName, _placement,
                                                services::AnalyticPlacementType::popup, &impression);
    }
}

// --- What stands in the windows ---

void SingleOfferPopUp::Compose(const IAPOfferData& offer) {
    OfferWindow(offer, offer.Title, {940, 1220});
    AddBanner(Sheet(), {0, 216}, {800, 420}, offer);
    if (!offer.Description.empty()) Text(offer.Description, {0, -40}, Theme::Small, {780, 80});
    AddPayouts(Sheet(), {0, -200}, {800, 250}, offer.GetPayouts(), PayoutViewType::Circle);
    AddOldPrice(Sheet(), {0, -366}, offer, Theme::Text());
    AddPurchaseButton(offer, -486);
}

void BoostOfferPopUp::Compose(const IAPOfferData& offer) {
    OfferWindow(offer, offer.Title, {940, 1080});
    AddBanner(Sheet(), {0, 154}, {800, 400}, offer);
    Text(offer.Description, {0, -150});
    AddOldPrice(Sheet(), {0, -276}, offer, Theme::Text());
    AddPurchaseButton(offer, -400);
}

void NoAdsOfferPopUp::Compose(const IAPOfferData& offer) {
    const engine::Color colour = static_cast<const IAPNewNoAdsOfferData&>(offer).DescriptionBg;
    OfferWindow(offer, "No ads", {940, 1080});
    auto& title = Text("for " + DaysOf(offer), {0, 410}, Theme::Large);
    if (colour.a > 0) title.SetStyle(Theme::Text(Theme::Large, colour));
    AddBanner(Sheet(), {0, 154}, {800, 400}, offer);
    AddPayouts(Sheet(), {0, -160}, {760, 190}, offer.GetPayouts(), PayoutViewType::Circle);
    AddOldPrice(Sheet(), {0, -290}, offer, Theme::Text());
    AddPurchaseButton(offer, -406);
}

void NoAdsInfinityOfferPopUp::Compose(const IAPOfferData& offer) {
    OfferWindow(offer, offer.Title, {940, 1080});
    AddBanner(Sheet(), {0, 154}, {800, 400}, offer);
    Payouts payouts = offer.GetPayouts();
    std::erase_if(payouts, [](const auto& payout) { return payout.Type == IAPPayoutType::no_ads_infinity; });
    AddPayouts(Sheet(), {0, -160}, {760, 190}, payouts, PayoutViewType::Rectangle);
    AddOldPrice(Sheet(), {0, -290}, offer, Theme::Text());
    AddPurchaseButton(offer, -406);
}

void MultiOfferPopUp::Compose(const IAPOfferData& offer) {
    const auto& multi = static_cast<const IAPMultiOfferData&>(offer);
    OfferWindow(offer, offer.Title, {1010, 1180});
    const engine::Color outline = multi.PopUpOutlineColor;
    AddBanner(Sheet(), {0, 236}, {900, 340}, offer, outline.a > 0 ? outline : engine::White);
    AddPicture(Sheet(), multi.PetSprite(), {300, 160}, {190, 190}).GetNode().Add<IdleMotion>(Swing());
    if (offer.Delay <= 0) Text("Only once!", {0, 26}, Theme::Small, {600, 60});
    AddSubOffers(Sheet(), {0, -270}, {930, 500}, multi,
                 [this](const std::string& productId) { PurchaseClick(productId); });
}

std::vector<OfferPopUp::Item> MultiOfferPopUp::Items(const IAPOfferData& offer) const {
    std::vector<Item> items;
    for (const auto& sub : static_cast<const IAPMultiOfferData&>(offer).SubOffers) {
        const std::string name = "subOffer_" + std::to_string(items.size() + 1);
        items.push_back({sub.ProductId, name, name});
    }
    return items;
}

// --- Energy for gems ---

void MultiEnergyOfferPopUp::Show(std::shared_ptr<IAPMultiEnergyOfferData> offerData) {
    constexpr size_t Most = 3;
    constexpr float Step = 300;
    Dismantle();
    Window(offerData->Title, CandyOf(*offerData), {980, 900});
    AddTimer(Sheet(), {0, 320}, *offerData, [this] { HidePopUp(); });
    Text(offerData->Description, {0, 230}, Theme::Small, {780, 70});
    const size_t count = std::min(offerData->Infos.size(), Most);
    for (size_t i = 0; i < count; ++i)
        AddItem({Step * (float(i) - float(count - 1) / 2), -90}, offerData->Infos[i]);
    ShowPopUp();
}

void MultiEnergyOfferPopUp::AddItem(Vec2 position, const EnergyItemInfo& info) {
    constexpr Vec2 Size{280, 480};
    auto& rewards = Rewards();
    Node& card = Card(position, Size);
    AddPicture(card, AsSticker(rewards.GetSprite(info.IAPPayout)), {0, 110}, {180, 180}).SetKeepShape();
    AddText(card, rewards.GetAmountText(info.IAPPayout), Place::Center({0, -30}, {240, 80}),
            Theme::Text(Theme::Large));
    AddButton(
        card, Place::Center({0, -150}, {236, 116}), Theme::Green, std::to_string(info.Price),
        [this, info] { Buy(info); }, "hard_curr");
    AddMark(card, {Size.x / 2 - 70, Size.y / 2 - 2}, info.MarkType);
}

void MultiEnergyOfferPopUp::Buy(const EnergyItemInfo& info) {
    if (!BuyForGems(info.Price, CurrencyPlacements::BuyMultiEnergyPlace, {info.IAPPayout},
                    TooFewGems::Shop)) {
        TellTooFewGems();
        return;
    }
    HidePopUp();
    RewardsPopUp().Show(false, {info.IAPPayout});
    Service<frame::IAudioService>().PlaySound(frame::KindOfSound::EnergyChange);
}

}  // namespace economy
