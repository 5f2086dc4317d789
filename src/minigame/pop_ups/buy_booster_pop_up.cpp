/*
 * Offers one pack of boosters at a time, for gems or for an ad. Build makes the views once, and
 * Initialize then fills them for one booster type and keeps the pack, the placement name and the
 * callback that both ways of paying use. Either way ends in Start, which closes the window and
 * sets off the booster.
 */
#include "minigame/pop_ups/buy_booster_pop_up.h"

#include "config/remote_settings.h"
#include "economy/boosters_config.h"
#include "economy/paying.h"
#include "economy/rewards/reward_pictures.h"
#include "economy/rewards_service.h"
#include "engine/enum_values.h"
#include "engine/layout.h"
#include "services/ads/ad_service.h"
#include "ui/ads.h"
#include "ui/price.h"

namespace minigame {

using namespace engine;
using frame::Service;

void BuyBoosterPopUp::Build() {
    Window("GET SHUFFLE BOOSTER", ui::Theme::Purple);
    _boosterIcon = Picture("bomb", {0, 170}, 320, ui::Bob());
    Node& tag = ui::AddPanel(Sheet(), Place::Center({150, 60}, {130, 76}), ui::Theme::Badge(ui::Theme::Coral))
                    .GetNode();
    _countText = ui::AddText(tag, "", Place::Fill(8, 6, 8, 0), ui::Theme::OnCandy(ui::Theme::Body));
    _description = Text("", {0, -110});

    // Two buttons of 360 and the spacing of 40 take 760 of the 800.
    Node& buttons = Sheet().AddChild("Buttons", Place::Center({0, -310}, {800, 138}));
    buttons.Add<Layout>(Layout::Options{.axis = Axis::Horizontal, .spacing = 40});
    const Placement place = Place::Center({}, {360, 138});
    auto& buy = ui::AddButton(buttons, place, ui::Theme::Green, "", [this] { BuyForGems(); });
    _priceText = ui::AddText(ui::Priced(buy).GetNode(), "", Place::Fill(24, 8, 24, 0), ui::Theme::OnCandy());
    _adsBuyBoosterButton = ui::AddRewardedButton(buttons, place, "Free", [this] { BuyForAd(); });
}

// Call it before each showing, since the same window serves both boosters and still holds the pack
// and callback of the last one. It writes into views from Build, so these must exist by then.
void BuyBoosterPopUp::Initialize(economy::CurrencyType boosterType, std::function<void()> start) {
    using economy::IAPPayoutType;
    _start = std::move(start);
    _placement = economy::CurrencyPlacements::GetBooster + engine::ToText(boosterType);
    const auto config = config::GetConfig<economy::BoostersConfig>();
    // Any type other than Destroy is treated as Shuffle, in the pack as well as in the texts.
    const bool isBomb = boosterType == economy::CurrencyType::Destroy;
    if (isBomb)
        _pack = {config->DestroyBuyPrice, {IAPPayoutType::fruit_drop_destroy, config->DestroyBuyCount}};
    else
        _pack = {config->ShuffleBuyPrice, {IAPPayoutType::fruit_drop_shuffle, config->ShuffleBuyCount}};
    SetTitle(isBomb ? "GET BOMB BOOSTER" : "GET SHUFFLE BOOSTER");
    _description->SetText(isBomb ? "Use this booster to explode one of the fruits."
                                 : "Use this booster to mix up the fruits.");
    auto& rewards = economy::Rewards();
    _boosterIcon->SetSprite(economy::AsSticker(rewards.GetSprite(_pack.Payout)));
    _countText->SetText(rewards.GetAmountText(_pack.Payout));
    _priceText->SetText("<sprite=hard_curr> " + std::to_string(_pack.Price));
    // Asked anew each time, because whether this ad placement is on may change between two
    // showings.
    _adsBuyBoosterButton->GetNode().SetActive(
        Service<services::IAdService>().IsRewardOn(services::AdRewardPlacement::buy_booster));
}

void BuyBoosterPopUp::BuyForGems() {
    // If the payment does not go through, the window stays open and the booster does not start.
    if (economy::BuyForGems(_pack.Price, _placement, {_pack.Payout})) Start();
}

void BuyBoosterPopUp::BuyForAd() {
    // The type is copied into the callback because _pack may be replaced by another Initialize
    // before the reward comes. When the check fails, only the start of the booster is skipped.
    economy::WatchAdFor(_placement, {_pack.Payout}, [self = Ref(this), bought = _pack.Payout.Type] {
        // The reward may come late: the event may have ended, or the window offer the other booster.
        if (self && self->IsOpen() && self->_pack.Payout.Type == bought) self->Start();
    });
}

void BuyBoosterPopUp::Start() {
    HidePopUp();
    // Runs after the request to hide, so the booster acts on the box and not behind an open offer.
    // The callback is not tested for being empty, so Initialize has to supply one.
    _start();
}

}  // namespace minigame
