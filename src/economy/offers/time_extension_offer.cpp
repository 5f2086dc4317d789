#include "economy/offers/time_extension_offer.h"

#include <fmt/format.h>

#include "config/player_attributes.h"
#include "economy/currency/currency_storage.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/payout_view.h"
#include "engine/time.h"
#include "engine/tween.h"
#include "frame/game_states.h"
#include "frame/moments.h"
#include "frame/popups/pop_up_service.h"
#include "frame/remote_time.h"
#include "frame/time_utils.h"
#include "frame/unique_events.h"
#include "services/analytics/analytics_service.h"
#include "ui/animation_configs.h"
#include "ui/price.h"
#include "ui/turns.h"

namespace economy {

using namespace engine;
using frame::Service;
using frame::TimeUtils::NowTime;
namespace Theme = ui::Theme;

// Purchases are remembered for each event, whichever offer sold them.
frame::SavedTimeSaveWrapper EventTimeExtensionOfferData::GapEnd() const {
    return frame::SavedTimeSaveWrapper("extension_duration_offer_big_gap_" + RunId());
}
frame::SavedBoolWrapper EventTimeExtensionOfferData::IsShowed() const {
    return frame::SavedBoolWrapper("extension_duration_offer_is_showed_" + RunId());
}
frame::SavedIntWrapper EventTimeExtensionOfferData::PurchaseCount() const {
    return frame::SavedIntWrapper("extension_duration_offer_purchase_count_" + RunId());
}

frame::SavedRecord<ExtensionOfferParameters> EventTimeExtensionOfferData::SoldStep() const {
    return frame::SavedRecord<ExtensionOfferParameters>("extension_duration_offer_sold_" + EventId);
}

std::string EventTimeExtensionOfferData::RunId() const {
    auto* events = frame::AllServices::Container().Single<frame::IUniqueEventsSystem>();
    return events ? events->GetRunningId(EventId) : EventId;
}

std::shared_ptr<frame::IExtendableDurationEvent> EventTimeExtensionOfferData::Event() const {
    auto* events = frame::AllServices::Container().Single<frame::IUniqueEventsSystem>();
    auto event = events ? events->GetExtendableEvent(RunId()) : nullptr;
    return event && event->IsValid() ? event : nullptr;
}

bool EventTimeExtensionOfferData::IsInternalActivationCondition() const {
    const auto event = Event();
    if (!event || event->State() != frame::UniqueEventState::Available) return false;
    // Without trusted time the player doesn't see the event.
    if (!frame::IsTimeTrusted()) return false;
    if (PurchaseCount() >= int(Parameters.size())) return false;
    const float progress = event->GetProgress();
    return event->CalculateSecondsUntilChangeState() <= OfferRemainingTimeThreshold &&
           progress >= OfferTargetProgressCondition && progress < 1;
}

void EventTimeExtensionOfferData::Tick() {
    if (IsShowed()) return;
    const bool wasActive = IsActive();
    TryActivate("");
    if (!IsActive()) return;
    if (!wasActive) Service<IIAPService>().UpdateData();
    ui::OfferOnArrival("more time " + std::to_string(Id), [offer = shared_from_this(), this] {
        // The player who takes it is led into the event, and must not be torn out of another one.
        if (frame::GameStateMachine::Instance().Entered() != frame::StateName::core) return false;
        // The offer may have been bought, or its event may have ended, while it waited.
        return !IsShowed() && IsActive() && ShowPopUp("").IsOpen();
    });
}

frame::PopUp& EventTimeExtensionOfferData::ShowPopUp(const std::string& showPlacement) {
    if (showPlacement == config::AttributePlacementNames::GameStart) return ShowOffer(showPlacement);
    const bool isGapOver =
        !GapEnd().IsHasSaves() || frame::ReadEnd(GapEnd(), GapEventStateSeconds) < NowTime();
    if (showPlacement != "icon" && !isGapOver)
        return Service<frame::IPopUpService>().GetPopUp<EventTimeExtensionOfferPopUp>();
    GapEnd() = NowTime().AddSeconds(GapEventStateSeconds);
    return ShowOffer(showPlacement);
}

frame::PopUp& EventTimeExtensionOfferData::ShowOffer(const std::string& placement) {
    auto& popUp = Service<frame::IPopUpService>().GetPopUp<EventTimeExtensionOfferPopUp>();
    if (!IsOnSale()) return popUp;
    const auto event = Event();
    IsShowed() = true;
    popUp.ShowPopUp({.OfferData = std::static_pointer_cast<EventTimeExtensionOfferData>(shared_from_this()),
                     .Event = event,
                     .Parameters = Parameters[size_t(PurchaseCount())],
                     .Placement = placement,
                     .EndTimeSave = NowTime().AddSeconds(event->CalculateSecondsUntilChangeState()),
                     .LevelName = event->GetLevelName()});
    return popUp;
}

void EventTimeExtensionOfferData::Give(const ExtensionOfferParameters& step,
                                       frame::IExtendableDurationEvent& event) {
    Rewards().HandlePayouts(step.Payouts);
    // First of all, since the rest is remembered for the run that is on.
    event.ExtendDuration(step.AddEventTimeSeconds);
    IsShowed() = false;
    PurchaseCount() = PurchaseCount() + 1;
    if (!step.IsGem) SoldStep().Delete();
    DisableOffer();
}

void EventTimeExtensionOfferData::GiveUnfinished() {
    // The purchase stays open until there is an event to extend, and until it is certain from when on.
    const auto event = Event();
    if (!event || !frame::IsTimeTrusted()) return;
    // Several steps may be the same product of the store, so begin with the step that was on sale.
    std::vector<ExtensionOfferParameters> steps{SoldStep().Value()};
    const size_t count = Parameters.size(), next = size_t(PurchaseCount());
    for (size_t i = 0; i < count; ++i) steps.push_back(Parameters[(next + i) % count]);
    for (const auto& step : steps) {
        if (step.IsGem || !Service<IIAPService>().TakeUnfinished(step.ProductId)) continue;
        Give(step, *event);
        Service<IIAPService>().ShowOnBoard(step.Payouts);
    }
}

void EventTimeExtensionOfferData::OnOfferClosedCallback() {
    if (IsShowed()) return;
    // A player who is in a book or a minigame stays there.
    if (const auto event = Event(); event && ui::IsOnBoard()) event->TryStartEvent();
}

void EventTimeExtensionOfferPopUp::Build() {
    Window(" ", Theme::Coral, {900, 1180});
    _light = ui::AddPicture(Sheet(), "glow", {0, 260}, Vec2(700)).GetNode();
    _light->Get<engine::Picture>()->SetColor(Theme::Green.light);
    _light->Get<engine::Picture>()->SetCatchesInput(false);
    _clock = ui::AddPicture(Sheet(), "alarm", {0, 260}, Vec2(360)).GetNode();
    _sale = GetNode().Add<Sale>(*this);
    _description = Text("", {0, 40}, Theme::Body, {760, 90});
    _added = Text("", {0, -36}, Theme::Large, {760, 80});
    _time = ui::AddPanel(Sheet(), Place::Center({0, 500}, {260, 74}), Theme::Pill()).GetNode();
    auto& time = ui::AddText(*_time, "", Place::Fill(20, 5, 20, 0), Theme::Text(Theme::Small));
    _countdown = _time->Add<ui::Countdown>(time);
    _rewards = Sheet().AddChild("Rewards", Place::Center({0, -180}, {760, 260}));
    const Placement button = Place::Center({0, -450}, {480, 150});
    _buy = ui::Priced(ui::AddButton(Sheet(), button, Theme::Green, "", [this] { Buy(); })).GetNode();
    _get = ui::AddButton(Sheet(), button, Theme::Yellow, "Get", [this] { Get(); }).GetNode();
}

void EventTimeExtensionOfferPopUp::ShowPopUp(EventTimeOfferPayload payload) {
    IsOpen() ? _waiting.push_back(std::move(payload)) : Show(std::move(payload));
}

void EventTimeExtensionOfferPopUp::Show(EventTimeOfferPayload payload) {
    _payload = std::move(payload);
    const auto& step = _payload.Parameters;
    SetTitle(_payload.LevelName);
    const int minutes = step.AddEventTimeSeconds / 60;
    _added->SetText(minutes < 120 ? fmt::format("+{} minutes", minutes)
                                  : fmt::format("+{} hours", minutes / 60));
    _buy->DestroyChildren();
    if (step.IsGem)
        ui::FillButton(*_buy, std::to_string(step.Amount), step.IconPricePath);
    else
        ui::FillButton(*_buy, Service<IIAPService>().GetPriceText(step.ProductId));
    _rewards->DestroyChildren();
    AddPayouts(*_rewards, {0, 0}, _rewards->Size(), step.Payouts, PayoutViewType::Rectangle, true);
    PopUp::ShowPopUp();
    ShowState(false);
    _countdown->Start(_payload.EndTimeSave);
    _sale->Begin([offer = _payload.OfferData] { return offer->IsOnSale(); });
    services::Analytics().SendUIInteraction(services::UIAction::impression, "monetisation",
                                            _payload.Placement, services::AnalyticPlacementType::empty);
}

void EventTimeExtensionOfferPopUp::ShowState(bool isBought) {
    constexpr ui::ExtensionOfferAnimationConfig Animation;
    const auto& offer = *_payload.OfferData;
    _description->SetText(isBought ? offer.BuyingDescription : offer.Description);
    _time->SetActive(!isBought);
    CloseButton()->GetNode().SetActive(!isBought);
    _clockSequence.Kill();
    for (const auto& node : {_clock, _light, _buy, _get}) KillTweens(node.Get());
    _clock->Get<engine::Picture>()->SetSprite(Sprites::Get(isBought ? "alarm_green" : "alarm"));
    _clock->SetScale(1);
    _clock->SetRotation(0);
    if (!isBought) {
        _light->SetAlpha(0);
        _buy->SetScale(1);
        _get->SetScale(0);
        _clockSequence = ui::TimerLoopAnimationConfig().GetTickingLoopSequence(*_clock).Play();
        return;
    }
    Sequence turn;
    turn.Append(RotateTo(_clock, Animation.RewardRotation, Animation.RewardRotationDuration, false)
                    .SetEase(EaseKind::InOutQuart))
        .Append(ScaleTo(_clock, Animation.RewardScaleUp, Animation.RewardScaleUpDuration))
        .Append(ScaleTo(_clock, 1, Animation.RewardScaleDownDuration).SetEase(EaseKind::OutBack))
        .AppendInterval(Animation.RewardScalePause)
        .AppendCallback([this] { _clockSequence = ui::Swing(4, 1.2f)(*_clock).Link(_clock, true).Play(); });
    _clockSequence = turn.Link(*_clock).Play();
    Sequence swap;
    swap.Append(ScaleTo(_buy, 0, Animation.ButtonHideDuration).SetEase(EaseKind::InBack))
        .Append(ScaleTo(_get, 1, Animation.ButtonShowDuration).SetEase(EaseKind::OutBack));
    swap.Play();
    FadeTo(_light, Animation.BackgroundTargetAlpha, Animation.BackgroundFadeDuration).Play();
}

void EventTimeExtensionOfferPopUp::Buy() {
    if (!_sale->IsOn()) return;
    const auto& step = _payload.Parameters;
    services::Analytics().SendUIInteraction(
        services::UIAction::clicked, "monetisation", _payload.Placement,
        step.IsGem ? services::AnalyticPlacementType::gem : services::AnalyticPlacementType::iap);
    if (step.IsGem) {
        if (!PayGems(step.Amount, CurrencyPlacements::ExtendOffer, step.Payouts)) return TellTooFewGems();
        _payload.OfferData->Give(step, *_payload.Event);
        return Bought();
    }
    _payload.OfferData->RememberSold(step);
    _sale->Buy(
        step.ProductId,
        [this, payload = _payload] {
            payload.OfferData->Give(payload.Parameters, *payload.Event);
            _sale->End();
        },
        [this] { Bought(); }, step.Payouts);
}

void EventTimeExtensionOfferPopUp::Bought() {
    _sale->End();
    ShowState(true);
    Service<IIAPService>().UpdateData();
}

void EventTimeExtensionOfferPopUp::Get() {
    RewardsPopUp().Show(false, _payload.Parameters.Payouts);
    HidePopUp();
}

void EventTimeExtensionOfferPopUp::HidePopUp() {
    WindowPopUp::HidePopUp();
    _countdown->Stop();
}

void EventTimeExtensionOfferPopUp::PopUpClose() {
    WindowPopUp::PopUpClose();
    const auto offer = std::exchange(_payload.OfferData, nullptr);
    if (!_waiting.empty()) {
        auto next = std::move(_waiting.front());
        _waiting.pop_front();
        Show(std::move(next));
    }
    if (offer) offer->OnOfferClosedCallback();
}

namespace {

void ForEachOffer(void (EventTimeExtensionOfferData::*act)()) {
    // A purchase may bring a new catalogue.
    const auto catalogue = Service<IIAPService>().Catalogue();
    if (!catalogue) return;
    for (const auto& offer : catalogue->EventTimeExtensionOfferData)
        if (offer) (*offer.*act)();
}

}  // namespace

void TimeExtensionOffers::Tick() {
    if (Time::Frame() % 60 == 0) ForEachOffer(&EventTimeExtensionOfferData::Tick);
}

void TimeExtensionOffers::GiveUnfinished() {
    ForEachOffer(&EventTimeExtensionOfferData::GiveUnfinished);
}

}  // namespace economy
