/*
 * Builds the shop's cells from product data and connects their taps to the purchase service or to
 * the free pack claims. Paid cells hand a shared product to Buy, and a multi offer must first have
 * one of its sub-offers selected. A FreeGemPack changes between a button and a countdown, and its
 * claim can still be noted after the cell is gone. Most positions are measured from the middle of
 * the card, so half the cell size is its edge.
 */
#include "economy/shop/shop_cells.h"

#include <algorithm>

#include "config/ads_config.h"
#include "economy/currency/currency_storage.h"
#include "economy/offers/offer_parts.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards/reward_pictures.h"
#include "economy/shop/shop_view.h"
#include "engine/log.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "ui/ads.h"
#include "ui/countdown.h"
#include "ui/price.h"

namespace economy {

using namespace ui;
using frame::Service;
namespace Place = engine::Place;

namespace {

void Buy(std::shared_ptr<IAPPurchase> purchase) {
    Service<IIAPService>().TryBuy(std::move(purchase));
}

/// Paper above, the price on green below, one white rim around both.
Node& AddPricedCard(Node& parent, Vec2 position, Vec2 size, const std::string& price) {
    // Foot is the height of the green part that stays free for the price.
    constexpr float Rim = 7, Corner = 30, Foot = 70;
    Node& card = AddPanel(parent, Place::Center(position, size), OfferPanel(Theme::Green)).GetNode();
    // These layers let input through, so that a tap on them reaches the button on the card itself.
    auto paper = [&](const Placement& place, const engine::PanelStyle& style) {
        AddPanel(card, place, style).SetCatchesInput(false);
    };
    paper(Place::Fill(Rim, Foot + Rim, Rim, Rim),
          {.top = Theme::Cream, .bottom = Theme::Paper, .radius = Corner});
    // The paper has no round corners where the price begins.
    auto strip = Place::BottomStrip(Corner, Foot + Rim);
    // The strip stretches across the card, so this negative width is an inset: 7 on each side, in
    // line with the paper above.
    strip.size.x = -Rim * 2;
    paper(strip, {.top = Theme::Paper, .bottom = Theme::Paper, .radius = 0});
    strip = Place::BottomStrip(Rim, Foot);
    paper(strip, {.radius = 0});
    auto place = Place::BottomStrip(Foot - 6, 8);
    place.size.x = -40;
    AddText(card, price, place, Theme::OnCandy(40)).SetCatchesInput(false);
    return card;
}

std::string AmountOf(const IAPPayout& payout) {
    // Kinds that are durations get their text from Rewards; for the others the bare number is
    // grouped.
    auto& rewards = Rewards();
    return std::as_const(rewards.PayoutKinds())[payout.Type].IsDuration ? rewards.GetAmountText(payout)
                                                                        : Grouped(payout.Amount);
}

/// Support searches for these words, odd as they are.
void LogSubscription(const std::string& productId, const std::optional<double>& left) {
    if (!left) return engine::log::Info("fffff SUBSRIBTION INFO IS NULL +{}", productId);
    // Doubled braces print as single ones, and the seconds are rounded: 86400 gives
    // {"remainingSeconds":86400}.
    engine::log::Info("ffff: {{\"remainingSeconds\":{:.0f}}}", *left);
    engine::log::Info("IsSbuscribed: True");
}

}  // namespace

// --- Packs ---

ScaleButton& AddPackCell(Node& parent, Vec2 position, const std::shared_ptr<IAPShopProductData>& pack) {
    auto& iap = Service<IIAPService>();
    Node& card = AddPricedCard(parent, position, PackCell, iap.GetPriceText(pack->ProductId));
    auto& light = AddPicture(card, "glow", {0, 56}, {290, 210});
    // The glow may be stretched, as it has to fill 290 by 210 whatever the shape of its picture.
    light.SetKeepShape(false).SetCatchesInput(false);
    const bool isGems = pack->Payout.Type == IAPPayoutType::hard_curr;
    light.SetColor((isGems ? Theme::Blue : Theme::Yellow).light.WithAlpha(0.5f));
    // The pack's own picture goes first; without one, the picture of its reward is used.
    engine::Sprite picture = iap.GetSprite(pack->Skin);
    AddPicture(card, AsSticker(picture ? picture : iap.GetSprite(pack->Payout)), {0, 62}, {250, 130})
        .SetKeepShape()
        .SetCatchesInput(false);
    AddText(card, AmountOf(pack->Payout), Place::Center({0, -34}, {280, 66}), Theme::Text(52))
        .SetCatchesInput(false);
    AddMark(card, {PackCell.x / 2 - 72, PackCell.y / 2 - 2}, pack->MarkType);
    // The button holds a share of the pack, so the pack lives at least as long as the button can
    // be tapped.
    return Priced(card.Add<ScaleButton>([pack] { Buy(pack); }));
}

void FreeGemPack::OnCreated() {
    Node& card = AddPanel(GetNode(), Place::Fill(), Theme::Card()).GetNode();
    engine::Sprite icon = Rewards().GetSprite(_freePackData->IconName);
    AddPicture(card, AsSticker(icon ? icon : Rewards().GetSprite(_freePackData->Payout)), {-164, 2}, {96, 96})
        .SetKeepShape();
    AddText(card, AmountOf(_freePackData->Payout), Place::Center({-76, 0}, {96, 80}),
            Theme::Text(Theme::Large));

    const Placement place = Place::Center({118, 4}, {220, 88});
    // The button and the timer take the same place, and AvailableStatus shows one of them at a
    // time.
    _button = _isRewarded ? AddRewardedButton(card, place, "Free", [this] { Click(); }).GetNode()
                          : AddButton(card, place, Theme::Green, "get", [this] { Click(); }).GetNode();
    _timer = AddPanel(card, place, Theme::Badge(Theme::Grey)).GetNode();
    _timerText = AddText(*_timer, "", Place::Fill(20, 6, 20, 2), Theme::OnCandy(42));
    _timerText->GetNode().Add<Countdown>(*_timerText);
    _trigger = AddPanel(card, Place::Center({FreePackCell.x / 2 - 14, FreePackCell.y / 2 - 12}, {48, 48}),
                        Theme::Badge(Theme::Coral))
                   .GetNode();
    AddText(*_trigger, "!", Place::Fill(0, 2, 0, 0), Theme::OnCandy(34));
    AvailableStatus();
}

// Runs on creation, after a claim and when the countdown ends. If the pack is still not available
// then, the countdown starts again towards the next time.
void FreeGemPack::AvailableStatus() {
    const bool isAvailable = _claims.IsAvailable();
    _button->SetActive(isAvailable);
    _timer->SetActive(!isAvailable);
    _trigger->SetActive(isAvailable && IsShopTriggerLogicEnabled());
    if (!isAvailable)
        _timerText->GetNode().Get<Countdown>()->Start(_claims.Next(), [this] { AvailableStatus(); });
}

void FreeGemPack::Click() {
    // Click is public and can also be called while the timer is shown, so it checks for itself.
    if (!_claims.IsAvailable()) return;
    // An ad may end after the shop has closed and destroyed this cell. The claims are therefore
    // copied, and the cell is held by a reference that is tested before use. The cell's own claims
    // must see what the copy has claimed, since AvailableStatus reads those.
    auto claim = [cell = engine::Ref(*this), claims = _claims] {
        claims.Claim();
        if (cell) cell->AvailableStatus();
    };
    if (_isRewarded) {
        const Payouts gems = _freePackData->GetPayouts();
        // With an ad, the claim is made only in this callback, so a tap alone does not use up the
        // pack.
        return WatchAdFor(config::AdRewardPlacement::gem_pack_rewarded, gems, [claim, gems] {
            claim();
            // The reward may come after the player has closed the shop, which would have shown it.
            if (!Service<frame::IPopUpService>().GetPopUp<ShopView>().IsOpen())
                RewardsPopUp().Show(false, gems);
        });
    }
    Rewards().HandlePayouts(_freePackData->GetPayouts(), CurrencyPlacements::FreeGemPack);
    claim();
}

// --- Offers ---

Node& AddOfferCell(Node& parent, Vec2 position, const std::shared_ptr<IAPOfferData>& offer) {
    auto& iap = Service<IIAPService>();
    // A copy, because the next step removes rewards from it and the offer must keep them.
    Payouts payouts = offer->GetPayouts();
    // The picture already shows this reward.
    std::erase_if(payouts, [](const auto& payout) { return payout.Type == IAPPayoutType::no_ads_infinity; });
    Node& card = AddPanel(parent, Place::Center(position, OfferCell), OfferPanel(*offer)).GetNode();
    AddOfferIcon(card, {-324, -2}, 292, *offer);
    const Theme::Candy ground = CandyOf(*offer);
    AddText(card, offer->Title, Place::Center({112, 104}, {560, 90}), Theme::OnCandy(66, ground))
        .SetCatchesInput(false);
    // An offer that only takes away the ads has no rewards left here, so its description fills
    // their room.
    if (payouts.empty())
        AddText(card, offer->Description, Place::Center({112, 8}, {560, 100}),
                Theme::OnCandy(Theme::Small, ground))
            .SetCatchesInput(false);
    else
        AddPayouts(card, {112, 8}, {560, 108}, payouts, PayoutViewType::RectangleWithBg);
    const bool isSale = AddOldPrice(card, {-94, -106}, *offer, Theme::OnCandy(44, ground));
    // An old price takes the left side, so the button moves from 112 to 196. Being 370 wide, it
    // then begins at 11.
    auto& button = AddButton(card, Place::Center({isSale ? 196.0f : 112.0f, -106}, {370, 108}), Theme::Green,
                             "", [offer] { offer->IsWithdrawn() ? offer->TimeLeft() : Buy(offer); });
    // The button is made without a label, and the price is laid over it in its own size.
    AddText(Priced(button).GetNode(), iap.GetPriceText(offer->ProductId), Place::Fill(24, 10, 24, 2),
            Theme::OnCandy(54));

    // That is 186 - 4 = 182, so the sale, timer and mark sit across the card's upper edge.
    const float top = OfferCell.y / 2 - 4;
    AddSale(card, {-368, top}, *offer);
    AddTimer(card, {112, top}, *offer);
    AddMark(card, {OfferCell.x / 2 - 90, top}, offer->MarkType);
    return card;
}

Node& AddNoAdsCell(Node& parent, Vec2 position, const std::shared_ptr<IAPNewNoAdsOfferData>& offer) {
    Node& card = AddOfferCell(parent, position, offer);
    // Lies over the lower end of the icon, which reaches from 144 down to -148.
    AddDays(card, {-324, -134}, *offer);
    return card;
}

void AddSubscriptionOffer(Node& parent, Vec2 position, const std::shared_ptr<IAPOfferData>& offer) {
    constexpr char MaxRemainingTime[] = "30 days";
    auto& iap = Service<IIAPService>();
    auto& time = AddClockPill(AddOfferCell(parent, position, offer), {112, OfferCell.y / 2 - 4});
    const auto left = iap.SubscriptionLeft(offer->ProductId);
    LogSubscription(offer->ProductId, left);
    // Without a known remaining time, the pill shows the full length as fixed text and nothing
    // counts down.
    if (!left) return time.SetText(MaxRemainingTime);
    // The remaining seconds become a fixed end time. When it is reached, the service is asked to
    // update its data.
    time.GetNode().Add<Countdown>(time).Start(frame::TimeUtils::NowTime().AddSeconds(*left),
                                              [&iap] { iap.UpdateData(); });
}

Node& AddMultiOfferCell(Node& parent, Vec2 position, const std::shared_ptr<IAPMultiOfferData>& offer) {
    Node& card = AddPanel(parent, Place::Center(position, MultiOfferCell), OfferPanel(*offer)).GetNode();
    const float top = MultiOfferCell.y / 2;
    AddOfferIcon(card, {-400, top - 98}, 118, *offer);
    AddPicture(card, offer->PetSprite(), {400, top - 90}, {126, 126}).SetKeepShape().SetCatchesInput(false);
    AddText(card, offer->Title, Place::Center({0, top - 90}, {600, 90}), Theme::OnCandy(66))
        .SetCatchesInput(false);
    // The cells reach from 154 down to -286, which keeps them below the title and above the card's
    // edge at -310.
    AddSubOffers(card, {0, -66}, {960, 440}, *offer, [offer](const std::string& productId) {
        // The busy check must come first: selecting a sub-offer during a running purchase would
        // change the offer that is being bought.
        if (Service<IIAPService>().IsBusy() || !offer->TrySelectSubOffer(productId)) return;
        Buy(offer);
    });
    AddSale(card, {-368, top - 4}, *offer);
    AddTimer(card, {112, top - 4}, *offer);
    return card;
}

void AddSubOffers(Node& parent, Vec2 position, Vec2 room, const IAPMultiOfferData& offer,
                  const std::function<void(const std::string&)>& buy) {
    constexpr size_t Most = 3;
    constexpr float Gap = 18;
    const size_t count = std::min(offer.SubOffers.size(), Most);
    // The width is always that of three cells: in a room of 960 it is (960 - 36) / 3 = 308, even
    // if there are only one or two.
    const Vec2 size{(room.x - Gap * float(Most - 1)) / float(Most), room.y};
    // Starts at 1, so that the height below is never divided by zero when no sub-offer has
    // rewards.
    size_t rows = 1;
    for (size_t i = 0; i < count; ++i) rows = std::max(rows, offer.SubOffers[i].Payout.size());
    for (size_t i = 0; i < count; ++i) {
        const IAPSubOfferData& sub = offer.SubOffers[i];
        // Centers the row: two cells of 308 stand at -163 and 163, and three at -326, 0 and 326.
        const float x = (size.x + Gap) * (float(i) - float(count - 1) / 2);
        Node& card = AddPricedCard(parent, position + Vec2(x, 0), size,
                                   Service<IIAPService>().GetPriceText(sub.ProductId));
        // The rewards of a small cell are as large as those of the others.
        const float height = (size.y - 112) * float(sub.Payout.size()) / float(rows);
        // At a height of 440, the sub-offer with the most rewards gets 328. If that one has three,
        // a sub-offer with one reward gets about 109.
        AddPayouts(card, {0, 30}, {size.x - 30, height}, sub.Payout, PayoutViewType::RectangleWithBg);
        AddMark(card, {size.x / 2 - 70, size.y / 2 - 2}, sub.MarkType);
        // The callback and the product id are copied, since both are only references here and the
        // tap comes after this function has returned.
        Priced(card.Add<ScaleButton>([buy, product = sub.ProductId] { buy(product); }));
    }
}

}  // namespace economy
