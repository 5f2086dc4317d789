#include "core/deliveries/delivery_rewards_pop_up.h"

#include <fmt/format.h>

#include <utility>

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "core/deliveries/delivery_skins.h"
#include "economy/currency/currency_storage.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/payout_view.h"
#include "engine/layout.h"
#include "services/ads/ad_service.h"
#include "ui/preview_fetcher.h"

namespace core {

using namespace engine;
using economy::CurrencyPlacements::DeliveryDoubleIt;

void DeliveryRewardsPopUp::Build() {
    constexpr Vec2 ButtonSize{470, 142};
    Window("Special delivery!", ui::Theme::Blue, {900, 1060});
    // Only the other buttons end it: a player who closed the window would wonder where the presents are.
    RemoveCloseButton();

    _van = Picture("delivery", {-130, 270}, 330, ui::Bob(8, 0.5f));
    _item = ui::AddPicture(Sheet(), "white", {-70, 324}, Vec2(116));
    Node& card = Card({210, 262}, {290, 300});
    _book =
        ui::AddBookPicture(card, Place::Center({0, 24}, Vec2(180)), ui::IconFetcher::Kind::StickerBookIcon)
            .GetNode();
    _count = ui::AddText(card, "", Place::Center({0, -106}, {240, 70}), ui::Theme::Text(ui::Theme::Large));

    _row = Sheet().AddChild("Payouts", Place::Center({0, -10}, {800, 190}));
    _row->Add<Layout>(Layout::Options{.axis = Axis::Horizontal, .spacing = 36});

    _doubleForAd =
        Button(ui::AdButton([this] { DoubleForAd(); }, "Double it!"), {0, -218}, ButtonSize).GetNode();
    auto& forGems = Button(ui::GemsButton(0, [this] { DoubleForGems(); }), {0, -218}, ButtonSize);
    _doubleForGems = forGems.GetNode();
    _price = forGems.GetNode().GetInChildren<Label>();
    _getBig = Button({ui::Theme::Green, "Take!", [this] { Take(); }}, {0, -300}, ButtonSize).GetNode();
    _getSmall = Button({ui::Theme::Yellow, "Take", [this] { Take(); }}, {0, -390}, {300, 116}).GetNode();
}

void DeliveryRewardsPopUp::ShowPopUp(const DeliverySkin& skin, const std::string& stickerBookId,
                                     const DeliveryRewards& rewards, int doublingPrice) {
    _rewards = rewards;
    _doublingPrice = doublingPrice;
    _isWaitingForAd = _isTaken = false;
    _van->SetSprite(Sprites::Get(skin.ButtonView));
    _item->SetSprite(skin.ReadyIcon());
    _book->Get<ui::IconFetcher>()->FetchIcon(stickerBookId);
    ShowRewards();

    const bool isForGems = doublingPrice > 0;
    const bool isOffered = isForGems || frame::Service<services::IAdService>().IsRewardOn(
                                            services::AdRewardPlacement::delivery_double_it);
    _doubleForGems->SetActive(isOffered && isForGems);
    _price->SetText(std::to_string(doublingPrice));
    _doubleForAd->SetActive(isOffered && !isForGems);
    _getBig->SetActive(!isOffered);
    _getSmall->SetActive(isOffered);
    _getSmall->SetAlpha(0);
    _getSmall->SetInteractable(false);
    ShowPopUp();
    if (isOffered) Run(OfferSmall());
}

Routine DeliveryRewardsPopUp::OfferSmall() {
    co_await RealSeconds(config::GetConfig<config::GeneralParams>()->DelayUntilShowNoThanksButton);
    _getSmall->SetInteractable(true);
    FadeTo(_getSmall, 1, 0.3f).Play();
}

void DeliveryRewardsPopUp::ShowRewards() {
    _row->DestroyChildren();
    for (const economy::IAPPayout& payout : _rewards.Payouts)
        economy::AddPayoutView(*_row, payout, {economy::PayoutViewType::CircleCenter});
    _count->SetText(fmt::format("x{}", _rewards.StickersCount));
    _count->GetNode().Parent()->SetActive(_rewards.StickersCount > 0);
}

void DeliveryRewardsPopUp::DoubleForGems() {
    if (!_isTaken &&
        economy::BuyForGems(_doublingPrice, DeliveryDoubleIt, _rewards.Payouts, economy::TooFewGems::Shop))
        ShowDoubled();
}

void DeliveryRewardsPopUp::DoubleForAd() {
    // The player can't take the rewards during the ad, or there would be nothing left to double.
    _isWaitingForAd = true;
    economy::WatchAdFor(
        services::AdRewardPlacement::delivery_double_it, _rewards.Payouts, [this] { ShowDoubled(); },
        [this] { _isWaitingForAd = false; });
}

void DeliveryRewardsPopUp::ShowDoubled() {
    _isWaitingForAd = false;
    _isTaken = true;
    const int doubled = std::min(_rewards.StickersCount * 2, _rewards.MostStickers);
    DeliveryStickersToGive = economy::SafeSum(DeliveryStickersToGive, doubled - _rewards.StickersCount);
    // Without a board the first half stays in the van until the next visit.
    OnTakeRewards.Raise(_rewards);

    _rewards = {doubled, economy::PayoutHandler::DoublePayouts(_rewards.Payouts)};
    for (const auto& gone : {_doubleForAd, _doubleForGems, _getSmall}) gone->SetActive(false);
    _getBig->SetActive(true);
    ShowRewards();
    PunchScale(_row, Vec2(0.15f), 0.4f, 6).Play();
}

void DeliveryRewardsPopUp::Take() {
    if (_isWaitingForAd) return;
    if (!std::exchange(_isTaken, true)) OnTakeRewards.Raise(_rewards);
    HidePopUp();
    economy::RewardsPopUp().Show(false, _rewards.Payouts);
}

}  // namespace core
