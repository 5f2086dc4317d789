/*
 * Draws the counters of the currency bar and keeps their numbers in step with the rewards that fly
 * to them. A landing goes through AddDeltaDisplayCount, which counts towards the balance, while
 * UpdateViewFast drops the count and shows the balance at once. Both end in SetValue, which the
 * energy and ad-free counters override to write their own text. Calls of SetAccrualStarted and
 * SetAccrualEnded must come in pairs, since the timed updates of those two counters look at their
 * count before they replace the number.
 */
#include "economy/rewards/payout_currency_views.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/reward_pictures.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "economy/shop/shop_view.h"
#include "engine/time.h"
#include "frame/audio_service.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "services/ads/ad_service.h"
#include "services/ads/ads_constants.h"
#include "ui/widgets.h"

namespace economy {

using namespace engine;
using frame::Service;
using frame::StateName;
using services::AdsConstants::HasNoAds;
using services::AdsConstants::IsNoAdsInfinity;

// Until a higher layer replaces this, the answer is no and MultiCurrencyView takes no taps.
std::function<bool()> CurrencyBarLinks::IsFirstStickerBookComplete = [] { return false; };

namespace {

/// Landings closer together are heard as one.
constexpr double SoundGap = 0.055;

constexpr float Width = 250, NarrowWidth = 204, Height = 84, NarrowIcon = 64;

}  // namespace

CounterPill CounterPill::Build(Node& parent, std::string_view name, std::string_view icon) {
    CounterPill pill;
    Node& node = parent.AddChild(name, Place::Center({0, 0}, {Width, Height}));
    pill.node = node;
    node.Add<Panel>(ui::Theme::Pill());
    engine::TextStyle style = ui::Theme::Text(ui::Theme::Body);
    style.wrap = false;
    pill.text = ui::AddText(node, "", Place::Fill(76, 0, 16, 0), style);
    pill.icon = ui::AddPicture(node, icon, {0, 0}, Vec2(Height));
    pill.icon->GetNode().SetAnchors({0, 0.5f}, {0, 0.5f});
    pill.icon->GetNode().SetAnchoredPosition({34, 2});
    // Input passes through the picture, so a tap on it can reach the button of the pill.
    pill.icon->SetCatchesInput(false);
    auto& plus = ui::AddPanel(node, Place::Center({0, 0}, {48, 48}), ui::Theme::Badge(ui::Theme::Green));
    plus.GetNode().SetAnchors({1, 0}, {1, 0});
    plus.GetNode().SetAnchoredPosition({-6, 14});
    ui::AddPicture(plus.GetNode(), "plus", {0, 1}, Vec2(26)).SetCatchesInput(false);
    pill.plus = plus.GetNode();
    pill.sparks = pill.icon->GetNode().AddChild("Sparks").Add<Particles>(Sparkles(380, 44));
    return pill;
}

// Every counter

void IapPayoutCurrencyView::OnCreated() {
    auto& button = GetNode().Add<ui::ScaleButton>();
    button.Clicked.SubscribeForever([this] {
        // Asked again at the tap, because the shop may have opened or the energy filled up since
        // UpdateInteractState last ran.
        if (IsInteract()) OnClick();
    });
    UpdateViewFast();
    UpdateInteractState();
}

void IapPayoutCurrencyView::UpdateInteractState() {
    bool isInteract = IsInteract();
    // The pill keeps its colours; only its button part is hidden.
    GetNode().SetInteractable(isInteract);
    _pill.plus->SetActive(isInteract);
}

// The icon's centre stays 34 from the left edge, so the text inset has to follow the icon's size:
// 84 wide it reaches 34 + 42 = 76, and 64 wide it reaches 34 + 32 = 66, just short of 68.
void IapPayoutCurrencyView::SetNarrow(bool isNarrow) {
    GetNode().SetSize({isNarrow ? NarrowWidth : Width, Height});
    _pill.icon->GetNode().SetSize(Vec2(isNarrow ? NarrowIcon : Height));
    _pill.text->GetNode().SetPlacement(isNarrow ? Place::Fill(68, 0, 14, 0) : Place::Fill(76, 0, 16, 0));
}

// Stores the bar's half of the decision and then checks both halves: true doesn't show a counter
// whose IsActiveInternal says no.
void IapPayoutCurrencyView::SetActiveGlobal(bool value) {
    _isActiveInternal = value;
    UpdateActiveState();
}

void IapPayoutCurrencyView::SetInteractGlobal(bool value) {
    _isInteractInternal = value;
    UpdateInteractState();
}

// Counting up

int DefaultPayoutCurrencyView::RealCount() const {
    return Rewards().GetAmount(_iapPayoutType);
}

// Counts on from the last target, not from the number on screen. If a reward lands during a count,
// the number first jumps to where that count was heading.
void DefaultPayoutCurrencyView::AddDeltaDisplayCount(int count) {
    int start = _displayCount;
    // The balance caps the target: 90 plus 20 with a balance of 100 gives 100. The std::max keeps
    // the upper bound from falling below 0, as std::clamp is undefined for reversed bounds.
    _displayCount = std::clamp(SafeSum(_displayCount, count), 0, std::max(0, RealCount()));
    _accrualTween.Kill();
    _accrualTween = Number(0, 1, _accrualDuration,
                           [this, start, way = _displayCount - start, shown = start - 1](float part) mutable {
                               // Halfway from 10 to 15 the way is 2.5, which rounds to 3 and shows
                               // 13. Because shown begins one below start, the first step writes
                               // in any case; later ones write only when the whole number changes.
                               int now = start + int(std::lround(double(way) * part));
                               if (now != shown) SetValue(shown = now);
                           })
                        .SetEase(EaseKind::Linear)
                        .Link(GetNode())
                        .Play();
    Jump();
}

void DefaultPayoutCurrencyView::Jump() {
    Node& icon = _pill.icon->GetNode();
    // Ends the previous jump first, or two tweens would pull at the same scale when landings come
    // quickly.
    KillTweens(&icon);
    icon.SetScale(1.32f);
    ScaleTo(icon, 1, 0.3f).SetEase(EaseKind::OutBack).Play();
    _pill.sparks->Burst(2);
    // The gap is measured from the last sound played, not from the last landing: of landings at 0,
    // 40 and 80 ms, the first and the third are heard.
    if (Time::RealNow() - _lastSound < SoundGap) return;
    _lastSound = Time::RealNow();
    frame::PlaySound(frame::KindOfSound::ResourceLanded);
}

void DefaultPayoutCurrencyView::UpdateViewFast() {
    // A count that went on would write over the balance at its next step.
    _accrualTween.Kill();
    _displayCount = RealCount();
    SetValue(_displayCount);
}

bool DefaultPayoutCurrencyView::IsCounting() const {
    // A hidden counter has no attractor and so reports false, even if rewards were on their way to
    // it.
    return GetAttractor() && (IsAccrualAnimationActive() || _accrualTween.IsPlaying());
}

Node* DefaultPayoutCurrencyView::GetAttractor() const {
    return GetNode().IsActive() ? &_pill.icon->GetNode() : nullptr;
}

void DefaultPayoutCurrencyView::SetValue(int value) {
    SetText(ui::Grouped(value));
}

void DefaultPayoutCurrencyView::OnDisabled() {
    _accrualTween.Kill();
    // At the end of the game the services may be gone already.
    if (frame::AllServices::Container().Single<IIAPService>()) UpdateViewFast();
}

// Energy

EnergyPayoutCurrencyView::EnergyPayoutCurrencyView(IAPPayoutType type, const CounterPill& pill,
                                                   EnergyType energyType,
                                                   std::vector<IAPPayoutType> additionalPayoutTypes)
    : DefaultPayoutCurrencyView(type, pill),
      _energyType(energyType),
      _additionalPayoutTypes(std::move(additionalPayoutTypes)) {
    engine::PanelStyle style = ui::Theme::Badge(ui::Theme::Purple);
    style.rim = 4;
    auto& panel = ui::AddPanel(*pill.node, Place::Center({18, -46}, {112, 40}), style);
    panel.SetCatchesInput(false);
    _timerPanel = panel.GetNode();
    _timer = ui::AddText(*_timerPanel, "", Place::Fill(), ui::Theme::OnCandy(26));
}

int EnergyPayoutCurrencyView::RealCount() const {
    auto& energy = Service<IEnergyService>();
    // During infinite energy the balance is a duration instead of an amount, so the counting of
    // the base class works on time as well.
    return energy.IsInfinity(_energyType) ? SafeSum(int64_t(energy.GetInfinityDuration(_energyType)), 0)
                                          : energy.GetEnergy(_energyType);
}

void EnergyPayoutCurrencyView::SetValue(int value) {
    auto& energy = Service<IEnergyService>();
    bool isInfinity = energy.IsInfinity(_energyType);
    // UpdateTimer compares this with the maximum and the balance to see whether the number lags
    // behind.
    _shownValue = value;
    std::string name = Rewards().PayoutKinds().GetSpriteName(_iapPayoutType);
    _pill.icon->SetSprite(Sprites::Get(isInfinity ? name + "_infinity" : name));
    // Whether energy is full or infinite also decides if the counter takes taps, so the button is
    // checked along with the number.
    UpdateInteractState();
    SetText(isInfinity ? frame::TimeUtils::DisplayTimeWithSymbols(value)
                       : fmt::format("{}/{}", value, energy.GetMaxEnergy(_energyType)));
}

void EnergyPayoutCurrencyView::OnEnabled() {
    auto& energy = Service<IEnergyService>();
    for (auto* changed :
         {&energy.EnergyIncreasedByTimer, &energy.EnergyDecreased, &energy.EnergyIncreasedAfterExit})
        _events.push_back(changed->Subscribe([this](EnergyType type) { UpdateView(type); }));
    _events.push_back(energy.RecoverTimerUpdated.Subscribe([this](EnergyType type) { UpdateTimer(type); }));
    // Catches up with what changed while the counter was disabled.
    UpdateViewFast();
}

void EnergyPayoutCurrencyView::OnDisabled() {
    DefaultPayoutCurrencyView::OnDisabled();
    _events.clear();
}

void EnergyPayoutCurrencyView::OnFrame() {
    // At 60 frames a second this comes to two checks a second, besides those from
    // RecoverTimerUpdated.
    if (Time::Frame() % _framesCountForUpdate == 0) UpdateTimer(_energyType);
}

void EnergyPayoutCurrencyView::UpdateViewFast() {
    DefaultPayoutCurrencyView::UpdateViewFast();
    // Neither Full nor a time from 0 up equals -1, so UpdateTimer writes the badge again unless
    // energy is infinite.
    _timerSeconds = -1;
    UpdateTimer(_energyType);
}

void EnergyPayoutCurrencyView::UpdateView(EnergyType type) {
    if (type == _energyType) UpdateViewFast();
}

// Keeps the badge up to date and, during infinite energy, the number too. It names the base class
// when it calls UpdateViewFast, because the override would lead back here.
void EnergyPayoutCurrencyView::UpdateTimer(EnergyType type) {
    if (type != _energyType) return;
    auto& energy = Service<IEnergyService>();
    bool isInfinity = energy.IsInfinity(type);
    // While rewards still fly here, the badge must not say more than the number.
    const bool isFull = energy.IsFull(type), isCounting = isFull && _shownValue < energy.GetMaxEnergy(type);
    // With a maximum of 30, a full balance and 12 on show, the badge stays hidden until a check
    // finds 30 on show.
    _timerPanel->SetActive(!isInfinity && !isCounting);
    // This runs every frame, so don't write a text that is already there.
    constexpr int Full = 1 << 30;
    // Full takes the place of a time, so that "MAX" passes through the same check for changes as
    // the seconds.
    int seconds = isFull ? Full : int(energy.GetSecondsUntilAddEnergy(type));
    if (!isInfinity && seconds != _timerSeconds) {
        _timerSeconds = seconds;
        // 125 seconds give 02:05. There is no hour part, so 3725 seconds give 62:05.
        _timer->SetText(seconds == Full ? "MAX" : fmt::format("{:02}:{:02}", seconds / 60, seconds % 60));
    }
    // The exchange stores the new state at once, so a switch is handled a single time. If infinite
    // energy begins while rewards fly, the next landing counts from 0; otherwise the real value
    // appears immediately.
    if (std::exchange(_isPreviousInfinity, isInfinity) != isInfinity)
        // A time never goes on from an amount, nor an amount from a time.
        isInfinity&& IsAccrualAnimationActive() ? CountFromZero()
                                                : DefaultPayoutCurrencyView::UpdateViewFast();
    else if (isInfinity && !IsCounting() && RealCount() != _shownValue)
        DefaultPayoutCurrencyView::UpdateViewFast();
}

// The additional types are treated like the counter's own, so one counter can serve several kinds
// of reward.
bool EnergyPayoutCurrencyView::IsContains(IAPPayoutType type) const {
    return type == _iapPayoutType || std::ranges::count(_additionalPayoutTypes, type);
}

bool EnergyPayoutCurrencyView::IsActiveInternal() const {
    using enum StateName;
    const StateName state = frame::Constants::CurrentGameState();
    switch (_energyType) {
        case EnergyType::Blue:
            return state == bigstickerbook || state == storyline;
        case EnergyType::Special:
            return state == bigstickerbookspecial || state == storylinespecial;
        default:
            return state == core;
    }
}

bool EnergyPayoutCurrencyView::IsInteractInternal() const {
    auto& energy = Service<IEnergyService>();
    // Special energy is earned on the main board, not bought.
    if (_energyType == EnergyType::Special) return false;
    if (energy.IsInfinity(_energyType) || energy.IsFull(_energyType)) return false;
    // This answer changes when the shop opens or closes, but the plus follows only at the next
    // UpdateInteractState.
    return !Service<frame::IPopUpService>().GetPopUp<ShopView>().IsOpen();
}

void EnergyPayoutCurrencyView::OnClick() {
    Service<frame::IPopUpService>().GetPopUp<NotEnoughEnergyPopUp>().ShowPopUp(_energyType);
}

// Gems

void MultiCurrencyView::OnEnabled() {
    // Only a decrease is shown at once. An increase waits for a landing or the next update, or the
    // number would run ahead of the icons.
    _decreased = Service<IMultiCurrencyStorage>().Get(_currencyType).CurrencyDecreased.Subscribe([this] {
        UpdateViewFast();
    });
}

bool MultiCurrencyView::IsInteractInternal() const {
    return CurrencyBarLinks::IsFirstStickerBookComplete();
}

void MultiCurrencyView::OnClick() {
    OpenShop();
}

// Ad-free time

std::string AdFreeTimeText(double secondsLeft) {
    // The endless case is asked first, so no remaining time appears for it even if HasNoAds is
    // true as well.
    return IsNoAdsInfinity ? "ON"
           : HasNoAds()    ? frame::TimeUtils::DisplayTimeWithSymbols(secondsLeft)
                           : "OFF";
}

void NoAdsPayoutCurrencyView::SetValue(int value) {
    // Set on each update, because ad-free time can run out between two of them.
    _pill.icon->SetColor(HasNoAds() ? White : White.WithAlpha(0.5f));
    SetText(AdFreeTimeText(value));
}

void NoAdsPayoutCurrencyView::OnFrame() {
    // While rewards fly here the number waits for their landings; an update would put the whole
    // balance there too early.
    if (Time::Frame() % _framesCountForUpdate == 0 && !IsAccrualAnimationActive()) UpdateViewFast();
}

bool NoAdsPayoutCurrencyView::IsContains(IAPPayoutType type) const {
    return type == _iapPayoutType || std::ranges::count(_additionalPayoutTypes, type);
}

bool NoAdsPayoutCurrencyView::IsActiveInternal() const {
    return Service<services::IAdService>().IsShowNoAdsView();
}

bool NoAdsPayoutCurrencyView::IsInteractInternal() const {
    // Endless time can't be extended, so the plus is hidden and a tap doesn't open the shop.
    return !IsNoAdsInfinity;
}

void NoAdsPayoutCurrencyView::OnClick() {
    OpenShop();
}

}  // namespace economy
