/*
 * Shows rewards as icons that fly to their counters, to the gift box or to a given point, and
 * opens chests one after another. ShowPayouts fills _payoutsQueue; QueueRoutine takes from its
 * front and either starts a burst or waits for the chest flow, whose taken rewards join the queue
 * again. The Show overloads start a burst without the queue, unless the payout is a chest. Bursts
 * come out of a pool in TryGetFromPool and go back in ReturnToPool. The animation view stays on
 * until both the queue and the bursts are done.
 */
#include "economy/rewards/currency_pop_up.h"

#include <algorithm>

#include "economy/rewards/box_view.h"
#include "economy/rewards/chest_reward_flow.h"
#include "economy/rewards/reward_pictures.h"
#include "economy/rewards_service.h"
#include "engine/drawing_order.h"
#include "engine/enum_values.h"
#include "frame/audio_service.h"
#include "ui/idle.h"
#include "ui/turns.h"
#include "ui/widgets.h"

namespace economy {

using namespace engine;
using frame::Service;

namespace {

/// The amount that each landing icon adds. The last icon adds the rest.
struct Deltas {
    // An amount of 45 over 20 icons gives 2 for the first 19 and 7 for the last: 38 + 7 = 45.
    // `count` must not be 0.
    Deltas(int amount, int count) : each(amount / count), last(each + amount % count), count(count) {}
    int Next() { return ++landed == count ? last : each; }
    int each, last, count, landed = 0;
};

/// The flight of the icons for one type of reward.
struct ParticleInfo {
    float Size;
    Color TrailColor;
    int MaxParticles;
};

ParticleInfo GetParticleInfo(IAPPayoutType type) {
    constexpr Color Gem = Color::Hex(0x9be8ff, 0.75f), Bolt = Color::Hex(0xffc766, 0.75f),
                    Blue = Color::Hex(0x8fd8ff, 0.75f), Gold = Color::Hex(0xffe58a, 0.75f);
    switch (type) {
        using enum IAPPayoutType;
        case hard_curr:
            return {104, Gem, 20};
        case energy:
            return {108, Bolt, 16};
        case energy_blue:
            return {108, Blue, 16};
        case energy_infinity:
            return {130, Bolt, 3};
        case energy_blue_infinity:
            return {130, Blue, 3};
        case no_ads:
            return {130, Gold, 3};
        case no_ads_infinity:
            return {130, Gold, 1};
        case soft_curr:
        case meta_curr:
        case energy_special:
        case star:
        case player_profile_star:
            return {104, Gold, 12};
        // Types without a case of their own still fly, as up to 6 large golden icons.
        default:
            return {140, Gold, 6};
    }
}

void CallBack(const CurrencyPopUp::Callback& callback) {
    if (callback) callback();
}

}  // namespace

void CurrencyPopUp::Build() {
    Node& node = GetNode();
    node.SetLayer(Layer::Rewards);
    Node& vip = node.AddChild("Vip", Place::Fill(), false);
    auto addLight = [&vip](std::string_view sprite, float size, Color color) -> Node& {
        auto& picture = ui::AddPicture(vip, sprite, {0, 0}, Vec2(size));
        picture.SetColor(color);
        picture.SetCatchesInput(false);
        return picture.GetNode();
    };
    addLight("bgunionrays3", 1500, Color::Hex(0xfff0a8, 0.9f)).Add<ui::IdleMotion>(ui::Spin());
    addLight("glow", 900, Color::Hex(0xfff3c4)).Add<ui::IdleMotion>(ui::Breathe());
    _vipAnimation = vip;
    vip.SetAlpha(0);

    _chestRewardFlow = ChestRewardFlow::Build(node);
    // These lie over all pop-ups that are open, but under those that open later.
    for (Node* covering : {&vip, &_chestRewardFlow->ChestVisualRoot()}) covering->SetLayer(Layer::PopUps);
    _smartCurrencyView = SmartCurrencyView::Build(node);
    _smartCurrencyView->GetNode().SetActive(false);
    _boxView = BoxView::Build(node);
    _vipMainParticle =
        node.AddChild("Confetti", Place::Center({0, 0}, {0, 0})).Add<Particles>(Confetti(1500));
    _animationsView = node.AddChild("Animations", Place::Fill(), false);

    _pool =
        ObjectPool(PoolData<ParticleWrapper>{.container = _animationsView, .build = ParticleWrapper::Build});
}

void CurrencyPopUp::Initialize() {
    _smartCurrencyView->GetNode().SetActive(true);
    _smartCurrencyView->ShowAll();
    _smartCurrencyView->UpdateFastAll();
}

void CurrencyPopUp::ShowPopUp() {
    Reset();
    PopUp::ShowPopUp();
    // Closing the pop-up has stopped the queue, so go on.
    if (!HasQueuedPayouts()) return;
    SetAnimationsView(true);
    TryStartQueueRoutine();
}

void CurrencyPopUp::Reset() {
    // Hiding a chest that the player is opening would leave the queue waiting for it for ever.
    if (IsQueueRoutineActive() || HasActiveParticles()) return;
    _chestRewardFlow->Hide();
    TryHideBox();
    SetAnimationsView(false);
}

// Switching off also ends the light behind the rewards. Switching on doesn't start it, as only
// ShowPayouts knows whether it is wanted.
void CurrencyPopUp::SetAnimationsView(bool isOn) {
    _animationsView->SetActive(isOn);
    _smartCurrencyView->SetRaised(isOn);
    if (!isOn) SetVipAnimation(false);
}

void CurrencyPopUp::SetVipAnimation(bool isOn) {
    Ref<Node> vip = _vipAnimation;
    // A light that is still fading out would be switched off by its callback, even though it has
    // just been turned on again.
    KillTweens(vip.Get());
    if (isOn) {
        GetNode().MoveToTop();
        vip->SetActive(true);
    }
    FadeTo(vip, isOn ? 1 : 0, 0.25f).OnComplete([vip, isOn] { vip->SetActive(isOn); }).Play();
}

bool CurrencyPopUp::IsChestOpen() const {
    return _chestRewardFlow->IsOpen();
}

bool CurrencyPopUp::IsNextPayoutChest() const {
    return HasQueuedPayouts() && _payoutsQueue.front().Payout.Type == IAPPayoutType::chest;
}

// Asked after each landing, jump and flight, so the box goes only when no burst is on its way to
// it any more.
void CurrencyPopUp::TryHideBox() {
    // Also when a chest comes next: the box would cover its buttons.
    if (_flyToBoxActiveWrappers.empty()) _boxView->Hide();
}

// The queue

void CurrencyPopUp::Enqueue(const Payouts& payouts, const std::string& placement,
                            const std::vector<std::string>& openedChests) {
    for (const auto& payout : payouts) _payoutsQueue.push_back({payout, placement, openedChests});
}

void CurrencyPopUp::ShowPayouts(bool showVipAnimation, const std::string& placement,
                                const Payouts& iapPayouts) {
    if (iapPayouts.empty()) return;
    if (!IsOpen()) ShowPopUp();
    _vipMainParticle->Burst(26);
    if (IsChestOpen()) return ShowOverChest(iapPayouts, placement);
    // Queued before the check below, because both cases rely on it: a running routine finds the
    // rewards in its next round, and otherwise the last burst to return starts the routine through
    // TryHidePopUp.
    Enqueue(iapPayouts, placement, {});
    // The new rewards wait for the routine, or until the flying ones have landed.
    if (IsQueueRoutineActive() || HasActiveParticles()) return;
    Reset();
    SetAnimationsView(true);
    SetVipAnimation(showVipAnimation);
    TryStartQueueRoutine();
}

// Everything but chests flies at once. A queued chest can make IsNextPayoutChest true, so that the
// view stays open for it.
void CurrencyPopUp::ShowOverChest(const Payouts& payouts, const std::string& placement) {
    // The queue waits for the player, who may want to spend on the chest what was just bought.
    for (const auto& payout : payouts)
        if (payout.Type == IAPPayoutType::chest)
            Enqueue({payout}, placement, {});
        else
            FlyToCurrencyBar(payout, {}, {});
}

// False for a window that was opened later and lies over the chest.
bool CurrencyPopUp::IsChestOver(const PopUp& popUp) const {
    return IsChestOpen() && IsDrawnAbove(_chestRewardFlow->ChestVisualRoot(), popUp.GetNode());
}

// True means that a routine was started, though it may be over already. False means that one is
// running or that nothing waits.
bool CurrencyPopUp::TryStartQueueRoutine() {
    if (IsQueueRoutineActive() || !HasQueuedPayouts()) return false;
    // The routine's first step runs inside Run, and may already be the last one.
    _isQueueStarting = true;
    auto routine = Run(QueueRoutine());
    _isQueueStarting = false;
    _animationRoutine = routine;
    return true;
}

Routine CurrencyPopUp::QueueRoutine() {
    while (HasQueuedPayouts()) {
        // Taken out before any waiting: IsNextPayoutChest looks at the front while this chest is
        // open, and must find the reward after it there.
        QueuedPayout next = std::move(_payoutsQueue.front());
        _payoutsQueue.pop_front();
        if (next.Payout.Type != IAPPayoutType::chest) {
            FlyToCurrencyBar(next.Payout, {}, {});
            // Only spaces the starts. The icons needn't have landed when the next burst sets off.
            co_await Seconds(_delayBetween);
            continue;
        }
        ChestRewardFlow::Request request{
            .ChestPayout = next.Payout,
            .Placement = next.Placement,
            .OpenedChests = next.OpenedChests,
            .IsNextPayoutChest = [this] { return IsNextPayoutChest(); },
            .OnRewardsTaken =
                [this, opened = next.OpenedChests, id = next.Payout.Id](const Payouts& taken) mutable {
                    // Hands the chain on to the rewards: chest B taken out of A is queued with
                    // [A], and what comes out of B with [A, B]. ChestRewardFlow uses it to keep a
                    // chest from being opened inside itself.
                    opened.push_back(id);
                    Enqueue(taken, "", opened);
                    _vipMainParticle->Burst(26);
                }};
        // Not awaited, since it needs a frame more and the chest should appear in this one.
        Run(CoverPopUps());
        Routine chest = _chestRewardFlow->Show(std::move(request));
        co_await std::move(chest);
    }
    // The routine is still running its last lines here. Without clearing both, TryHidePopUp would
    // take it for active and leave the view on.
    _isQueueStarting = false;
    _animationRoutine = {};
    TryHidePopUp();
}

Routine CurrencyPopUp::CoverPopUps() {
    GetNode().MoveToTop();
    // The giver may open its next window in this frame.
    co_await NextFrame();
    GetNode().MoveToTop();
}

// Called when the routine ends and when a burst returns, so whichever is last hides the
// animations. Rewards that have waited for the flying icons are started first. The pop-up itself
// stays open.
void CurrencyPopUp::TryHidePopUp() {
    if (TryStartQueueRoutine() || IsQueueRoutineActive() || HasActiveParticles()) return;
    SetAnimationsView(false);
}

// Bursts

ParticleWrapper* CurrencyPopUp::TryGetFromPool(const IAPPayout& payout, Sprite customIcon) {
    auto& rewards = Rewards();
    Sprite icon = customIcon ? std::move(customIcon) : AsSticker(rewards.GetSprite(payout));
    if (!icon) {
        log::Error("not have icon in resources: {}", ToText(payout.Type));
        return nullptr;
    }
    if (!IsOpen()) ShowPopUp();
    // A burst from a Show overload can come while the animations are off. Under an inactive parent
    // its icons would not be seen.
    if (!_animationsView->IsActiveSelf()) {
        Reset();
        SetAnimationsView(true);
    }
    ParticleWrapper* particle = _pool.GetElement();
    ++_activeWrappers;
    const ParticleInfo info = GetParticleInfo(payout.Type);
    // One icon for each unit, up to the limit of the type: 5 of hard_curr fly as 5 icons, 500 as
    // 20. An amount of 0 still sends one.
    int count = std::clamp(payout.Amount, 1, info.MaxParticles);
    particle->Initialize(count, std::move(icon), info.Size, info.TrailColor,
                         [this, particle] { ReturnToPool(*particle); });
    frame::PlaySound(frame::KindOfSound::ResourceExplosion);
    return particle;
}

// The burst must be back in the pool before TryHidePopUp, which may start the queue and fetch a
// burst right away. The erase does nothing for bursts that weren't flying to the box.
void CurrencyPopUp::ReturnToPool(ParticleWrapper& particle) {
    --_activeWrappers;
    std::erase(_flyToBoxActiveWrappers, &particle);
    particle.GetNode().SetActive(false);
    _pool.ReturnElementToPool(particle);
    TryHidePopUp();
}

void CurrencyPopUp::FlyToCurrencyBar(const IAPPayout& payout, std::optional<Vec2> from,
                                     Callback finishCallback) {
    auto burst = TryGetFromPool(payout);
    // Without an icon nothing flies, but the caller may be waiting for the end, so it is told at
    // once. The other overloads do the same.
    if (!burst) return CallBack(finishCallback);
    if (from) burst->GetNode().SetWorldPosition(*from);
    Node* target = _smartCurrencyView->TryGetAttractor(payout.Type);
    bool flyToBox = !target;  // Rewards without a visible counter.
    if (flyToBox) {
        target = &_boxView->Opening();
        // Entered before the flight starts, so that an earlier burst that ends meanwhile can't
        // hide the box.
        _flyToBoxActiveWrappers.push_back(burst);
        _boxView->TryShow();
    }

    // Each start is matched by the SetAccrualEnded in the callback below, so it has to come before
    // the flight.
    _smartCurrencyView->SetAccrualStarted(payout.Type);
    burst->StartEffect(
        target,
        [this, type = payout.Type, finishCallback = std::move(finishCallback)] {
            TryHideBox();
            _smartCurrencyView->SetAccrualEnded(type);
            CallBack(finishCallback);
        },
        [this, flyToBox, type = payout.Type,
         deltas = Deltas(payout.Amount, burst->ClampedParticlesCount())]() mutable {
            if (flyToBox)
                _boxView->StartInteractAnimation([this] { TryHideBox(); });
            else
                _smartCurrencyView->TryAddDelta(deltas.Next(), type);
        });
}

// A chest can't fly, so each Show overload sends it to the queue instead. finishCallback is called
// before the chest opens: the opening depends on the player, and the caller shouldn't wait for
// that.
bool CurrencyPopUp::TryQueueChest(const IAPPayout& payout, const Callback& finishCallback) {
    if (payout.Type != IAPPayoutType::chest) return false;
    CallBack(finishCallback);
    ShowPayouts(false, "", {payout});
    return true;
}

// Touches neither counter nor box. If a number has to grow on landing, that is up to
// everyParticleCallback.
void CurrencyPopUp::Show(const IAPPayout& iapPayout, Vec2 from, Vec2 to, Callback finishCallback,
                         Callback everyParticleCallback) {
    if (TryQueueChest(iapPayout, finishCallback)) return;
    auto burst = TryGetFromPool(iapPayout);
    if (!burst) return CallBack(finishCallback);
    burst->GetNode().SetWorldPosition(from);
    burst->StartEffect(to, std::move(finishCallback), std::move(everyParticleCallback));
}

void CurrencyPopUp::Show(const IAPPayout& iapPayout, Vec2 from,
                         ParticleWrapper::DynamicTarget getTargetPosition, Callback finishCallback,
                         Callback everyParticleCallback, Sprite customIcon, std::optional<Color> trailColor) {
    if (TryQueueChest(iapPayout, finishCallback)) return;
    auto burst = TryGetFromPool(iapPayout, std::move(customIcon));
    if (!burst) return CallBack(finishCallback);
    burst->GetNode().SetWorldPosition(from);
    burst->StartEffect(std::move(getTargetPosition), std::move(finishCallback),
                       std::move(everyParticleCallback), trailColor);
}

void CurrencyPopUp::Show(const IAPPayout& iapPayout, Vec2 from) {
    if (!TryQueueChest(iapPayout, {})) FlyToCurrencyBar(iapPayout, from, {});
}

void CurrencyPopUp::Show(const IAPPayout& iapPayout, Callback finishCallback) {
    // TryQueueChest only reads finishCallback through a reference, so it can still be moved on
    // here when the payout is no chest.
    if (!TryQueueChest(iapPayout, finishCallback)) FlyToCurrencyBar(iapPayout, {}, std::move(finishCallback));
}

// Flies to a point like Show, but tells everyCallback how much each landing icon brings, so that
// the caller can count up a number of its own to the exact amount.
void CurrencyPopUp::ShowTo(const IAPPayout& iapPayout, Vec2 to, Callback lastCallback,
                           std::function<void(int)> everyCallback) {
    if (TryQueueChest(iapPayout, lastCallback)) return;
    auto burst = TryGetFromPool(iapPayout);
    if (!burst) return CallBack(lastCallback);
    Deltas deltas(iapPayout.Amount, burst->ClampedParticlesCount());
    burst->StartEffect(to, std::move(lastCallback),
                       [deltas, everyCallback = std::move(everyCallback)]() mutable {
                           if (everyCallback) everyCallback(deltas.Next());
                       });
}

// Opens the pop-up and sets two global hooks, through which other windows reach its counters and
// learn whether rewards are moving. The hooks may outlive the pop-up, so they hold a Ref and test
// it on each call; the bar is null until the pop-up is initialized.
void SetUpRewards() {
    Ref<CurrencyPopUp> popUp = RewardsPopUp();
    popUp->ShowPopUp();
    frame::PopUpSurroundings::CurrencyBar = [popUp]() -> frame::ICurrencyBarStates* {
        return popUp && popUp->IsInitialized() ? &popUp->SmartCurrencyView() : nullptr;
    };
    ui::AreRewardsShown = [popUp] { return popUp && popUp->IsRewardAnimationActive(); };
}

CurrencyPopUp& RewardsPopUp() {
    return frame::Service<frame::IPopUpService>().GetPopUp<CurrencyPopUp>();
}

}  // namespace economy
