/*
 * Lets the player continue a lost run for gems or for an ad, and otherwise reports that the run is
 * over. ShowPopUp takes the revive callback and refreshes price, score and ad limit before the
 * window appears. Both ways of paying run that callback and then HidePopUp. Only Close runs
 * _closeAction, so a revived run is not reported as ended.
 */
#include "minigame/pop_ups/revive_pop_up.h"

#include <fmt/format.h>

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "economy/currency/currency_storage.h"
#include "economy/paying.h"
#include "engine/layout.h"
#include "services/ads/ad_service.h"
#include "ui/ads.h"
#include "ui/price.h"

namespace minigame {

using namespace engine;
using services::AdRewardPlacement;

namespace {

// Built anew for each use, so it follows the present settings. The display and the ad callback
// must use the same key, or the counter would not show the ads that were used.
frame::RewardAdLimit BuyReviveRewardedAdLimit() {
    return {config::GetConfig<config::GeneralParams>()->MaxAdsReviveCount, "revive_ad_used"};
}

}  // namespace

void RevivePopUp::Build() {
    Window("One more try?", ui::Theme::Coral);
    Picture("heart", {0, 210}, 280, ui::Breathe(1.1f, 0.5f));
    _currentScore = Text("", {0, 10}, ui::Theme::Huge, {700, 110});
    Text("The top of the box will be cleared\nand your run goes on.", {0, -110});

    Node& buttons = Sheet().AddChild("Buttons", Place::Center({0, -290}, {800, 138}));
    buttons.Add<Layout>(Layout::Options{.axis = Axis::Horizontal, .spacing = 40});
    const Placement place = Place::Center({}, {360, 138});
    auto& revive = ui::AddButton(buttons, place, ui::Theme::Green, "", [this] { ReviveForGems(); });
    _revivePriceText =
        ui::AddText(ui::Priced(revive).GetNode(), "", Place::Fill(24, 8, 24, 0), ui::Theme::OnCandy());
    _adsReviveButton = ui::AddRewardedButton(buttons, place, "Free", [this] { ReviveForAd(); });
    _limitCounterText = ui::AddText(_adsReviveButton->GetNode(), "", Place::Center({0, -98}, {300, 48}),
                                    ui::Theme::Text(ui::Theme::Small));
}

// Set apart from the revive callback, which is handed over anew with each showing. Close calls it
// without a test, so it must be set before the window can be closed.
void RevivePopUp::Initialize(std::function<void()> closeAction) {
    _closeAction = std::move(closeAction);
}

void RevivePopUp::ShowPopUp(std::function<void()> reviveAction) {
    _reviveAction = std::move(reviveAction);
    UpdateView();
    // The overload without arguments, inherited from the base class, does the actual showing.
    ShowPopUp();
}

void RevivePopUp::UpdateView() {
    const frame::RewardAdLimit limit = BuyReviveRewardedAdLimit();
    _currentScore->SetText(fmt::format("<sprite=star> {}", _score.CurrentValue()));
    _revivePriceText->SetText(
        fmt::format("<sprite=hard_curr> {}", config::GetConfig<config::GeneralParams>()->RevivePrice));
    const bool isOn =
        frame::Service<services::IAdService>().IsRewardOn(AdRewardPlacement::fruit_event_revive);
    // Two different cases: the button disappears when the limit is disabled or ads are off here,
    // but stays visible and locked when the limit is merely used up.
    _adsReviveButton->GetNode().SetActive(limit.IsEnabled() && isOn);
    _adsReviveButton->SetInteractable(limit.IsUnlimited() || limit.IsAvailable());
    _limitCounterText->GetNode().SetActive(!limit.IsUnlimited());
    // With one of three ads used this reads "1/3".
    _limitCounterText->SetText(fmt::format("{}/{}", limit.IncreaseCount(), limit.LimitCount()));
}

// Gives up while an ad's reward is outstanding. Otherwise the player could pay gems and then have
// the same loss revived a second time by the ad. If the payment fails, the window stays open with
// both choices.
void RevivePopUp::ReviveForGems() {
    // The reward of an ad may still come.
    if (frame::Service<services::IAdService>().IsRewardedAsked()) return;
    if (!economy::PayGems(config::GetConfig<config::GeneralParams>()->RevivePrice,
                          economy::CurrencyPlacements::Revive))
        return;
    _reviveAction();
    HidePopUp();
}

void RevivePopUp::ReviveForAd() {
    const char* placement = services::Name(AdRewardPlacement::fruit_event_revive);
    // The callback holds its own copy of the revive action, since this window may be gone when the
    // reward comes. Only the hiding depends on `self`.
    economy::WatchAd(placement, {.items = {{"revive", placement, 1}}},
                     [self = Ref(this), revive = _reviveAction] {
                         frame::RewardAdLimit limit = BuyReviveRewardedAdLimit();
                         // Counted here and not at the tap, so an ad without a reward uses up
                         // nothing.
                         if (!limit.IsUnlimited()) limit.Increase();
                         revive();
                         if (self && self->IsOpen()) self->HidePopUp();
                     });
}

void RevivePopUp::Close() {
    HidePopUp();
    _closeAction();
}

}  // namespace minigame
