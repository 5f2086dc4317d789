#include "book/hint_button.h"

#include "config/remote_settings.h"
#include "economy/boosters_config.h"
#include "economy/paying.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "services/ads/ad_service.h"
#include "ui/ads.h"
#include "ui/price.h"

namespace book {

using namespace engine;
using economy::CurrencyType;
using economy::IAPPayoutType;
using frame::Service;
namespace Theme = ui::Theme;

Booster Booster::Hint() {
    const auto config = config::GetConfig<economy::BoostersConfig>();
    return {CurrencyType::StickerBookHint,
            {.Type = IAPPayoutType::sticker_book_hint, .Amount = config->HintBuyCount},
            config::AdRewardPlacement::hints_offer,
            economy::CurrencyPlacements::HintsOffer,
            "Hints",
            config->HintBuyPrice,
            config->IsBuyHintForGemAvailable};
}

Booster Booster::AutoPaste() {
    const auto config = config::GetConfig<economy::BoostersConfig>();
    return {CurrencyType::AutoPaste,
            {.Type = IAPPayoutType::auto_paste_booster, .Amount = config->AutoPasteCount},
            config::AdRewardPlacement::auto_paste,
            economy::CurrencyPlacements::AutoPaste,
            "Magic wand",
            config->AutoPastePrice,
            config->IsBuyAutoPasteForGemAvailable};
}

// --- The button ---

HintButton& HintButton::Create(Node& parent, const Placement& placement, Booster booster,
                               std::function<bool()> tryUse) {
    Node& node = ui::AddIconButton(parent, placement, Theme::Yellow,
                                   economy::Rewards().PayoutKinds().GetSpriteName(booster.pack), {})
                     .GetNode();
    auto& button = node.Add<HintButton>();
    ui::Priced(*node.Get<ui::ScaleButton>()).Clicked.SubscribeForever([&button] { button.TryShowHint(); });
    Node& badge =
        ui::AddPanel(node, Place::At({1, 1}, {14, 14}, {58, 58}), Theme::Badge(Theme::Coral)).GetNode();
    button._hintsCount = ui::AddText(badge, "", Place::Fill(4, 2, 4, 0), Theme::OnCandy(Theme::Tiny));
    button._booster = std::move(booster);
    button._tryUse = std::move(tryUse);

    auto& currency = Service<economy::IMultiCurrencyStorage>().Get(button._booster.currencyType);
    button._currency = &currency;
    button.Keep(currency.CurrencyIncreased.Subscribe([&button] { button.UpdateView(); }));
    button.Keep(currency.CurrencyDecreased.Subscribe([&button] { button.UpdateView(); }));
    button.UpdateView();
    return button;
}

void HintButton::UpdateView() {
    const int count = _currency->CurrencyCount();
    _hintsCount->SetText(count > 0 ? std::to_string(count) : "+");
}

void HintButton::TryShowHint() {
    if (_currency->CurrencyCount() < 1)
        return Service<frame::IPopUpService>().GetPopUp<HintOfferPopUp>().ShowPopUp(_booster);
    if (!_tryUse()) return;
    HintActivated.Raise(_booster.currencyType);
    // A listener may have spent the last booster.
    if (!_currency->TryTakeCurrency(1, _booster.currencyPlacement)) economy::OfferGems();
}

// --- The offer ---

void HintOfferPopUp::Build() {
    Window(" ", Theme::Yellow, {860, 820});
    _icon = Picture("sticker_book_hint", {0, 130}, 320, ui::Bob());
    _textBuyCount = Text("", {0, -100}, Theme::Title);
    _buttons = Sheet().AddChild("Buttons", Place::Center({0, -280}, {760, 140}));
    _buttons->Add<Layout>(Layout::Options{.axis = Axis::Horizontal, .spacing = 30});
}

void HintOfferPopUp::ShowPopUp(const Booster& booster) {
    _booster = booster;
    auto& rewards = economy::Rewards();
    SetTitle(booster.title);
    _icon->SetSprite(rewards.GetSprite(booster.pack));
    _textBuyCount->SetText(rewards.GetAmountText(booster.pack));
    _buttons->DestroyChildren();
    const Placement place = Place::Center({0, 0}, {350, 138});
    if (booster.isBuyForGemAvailable)
        ui::AddButton(
            *_buttons, place, Theme::Green, std::to_string(booster.price),
            [this] {
                if (economy::BuyForGems(_booster.price, _booster.currencyPlacement, {_booster.pack},
                                        economy::TooFewGems::Shop))
                    ShowBought(_booster.pack);
            },
            "hard_curr");
    if (Service<services::IAdService>().IsRewardOn(booster.adRewardPlacement))
        ui::AddRewardedButton(*_buttons, place, "Free", [this] {
            economy::WatchAdFor(_booster.adRewardPlacement, {_booster.pack},
                                [this, pack = _booster.pack] { ShowBought(pack); });
        });
    ShowPopUp();
}

void HintOfferPopUp::ShowBought(const economy::IAPPayout& pack) {
    economy::RewardsPopUp().Show(false, {pack});
    // An ad's reward may come when the window offers the other booster already.
    if (pack.Type == _booster.pack.Type) HidePopUp();
}

}  // namespace book
