#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "economy/iap_payout.h"
#include "economy/rewards/particle_wrapper.h"
#include "economy/rewards/smart_currency_view.h"
#include "engine/pool.h"
#include "frame/popups/pop_up_service.h"

namespace economy {

class BoxView;
class ChestRewardFlow;

/// The overlay that shows all rewards of the game: icons fly to their counters, one reward after another, and
/// chests open. It never grants anything: callers first hand payouts to HandlePayouts, then show them here.
/// Points are places in the world.
///
/// It is open for the whole run; callers never open or hide it:
///
///     popUps.GetPopUp<CurrencyPopUp>().Show(payout, sticker.WorldPosition());
class CurrencyPopUp : public frame::PopUp {
  public:
    using Callback = std::function<void()>;

    void Build() override;
    /// Shows the currency bar. Call it at each load, once the player's balances are known.
    void Initialize();
    bool IsInitialized() const { return _smartCurrencyView->GetNode().IsActiveSelf(); }
    void ShowPopUp() override;
    /// Resets the pop-up, but lets rewards finish that are being shown.
    void Reset();

    // Shows rewards one after another, from the middle of the screen to the currency bar.
    void Show(bool showVipAnimation, const Payouts& iapPayouts) {
        ShowPayouts(showVipAnimation, "", iapPayouts);
    }
    /// The same; the placement says where a chest was won.
    void ShowPlacement(const Payouts& payouts, const std::string& placement) {
        ShowPayouts(false, placement, payouts);
    }
    void ShowPayouts(bool showVipAnimation, const std::string& placement, const Payouts& iapPayouts);

    // Shows one reward at once. The finish callback is called when everything has landed. Chests wait in the
    // queue instead, and their finish callback is called before they are shown.
    void Show(const IAPPayout& iapPayout, engine::Vec2 from, engine::Vec2 to, Callback finishCallback,
              Callback everyParticleCallback);
    /// The same to a moving target.
    void Show(const IAPPayout& iapPayout, engine::Vec2 from, ParticleWrapper::DynamicTarget getTargetPosition,
              Callback finishCallback, Callback everyParticleCallback, engine::Sprite customIcon = {},
              std::optional<engine::Color> trailColor = {});
    /// The same to the currency bar.
    void Show(const IAPPayout& iapPayout, engine::Vec2 from);
    void Show(const IAPPayout& iapPayout, Callback finishCallback);
    /// Shows a reward that flies from the middle to a point. A callback tells the amount of each landing
    /// icon.
    void ShowTo(const IAPPayout& iapPayout, engine::Vec2 to, Callback lastCallback,
                std::function<void(int)> everyCallback);

    economy::SmartCurrencyView& SmartCurrencyView() const { return *_smartCurrencyView; }
    bool HasQueuedPayouts() const { return !_payoutsQueue.empty(); }
    bool IsQueueRoutineActive() const { return _isQueueStarting || _animationRoutine.IsRunning(); }
    bool IsChestOpen() const;
    /// Whether an open chest covers this pop-up.
    bool IsChestOver(const PopUp& popUp) const;
    bool HasActiveParticles() const { return _activeWrappers > 0; }
    bool IsRewardAnimationActive() const {
        return HasQueuedPayouts() || IsQueueRoutineActive() || IsChestOpen() || HasActiveParticles() ||
               _smartCurrencyView->IsCounting();
    }

  private:
    struct QueuedPayout {
        IAPPayout Payout;
        std::string Placement;
        std::vector<std::string> OpenedChests;  ///< The chests that contained this one.
    };
    void Enqueue(const Payouts& payouts, const std::string& placement,
                 const std::vector<std::string>& openedChests);
    void ShowOverChest(const Payouts& payouts, const std::string& placement);
    /// True when the payout is a chest, which is now in the queue.
    bool TryQueueChest(const IAPPayout& payout, const Callback& finishCallback);
    bool TryStartQueueRoutine();
    engine::Routine QueueRoutine();
    engine::Routine CoverPopUps();
    void SetAnimationsView(bool isOn);
    void SetVipAnimation(bool isOn);
    /// Switches the animation layer on and takes a burst from the pool; null for a reward without a picture,
    /// which counts as shown at once.
    ParticleWrapper* TryGetFromPool(const IAPPayout& payout, engine::Sprite customIcon = {});
    void ReturnToPool(ParticleWrapper& particle);
    void FlyToCurrencyBar(const IAPPayout& payout, std::optional<engine::Vec2> from, Callback finishCallback);
    void TryHidePopUp();
    void TryHideBox();
    bool IsNextPayoutChest() const;

    engine::ObjectPool<ParticleWrapper> _pool;
    engine::Ref<engine::Node> _animationsView, _vipAnimation;
    engine::Ref<engine::Particles> _vipMainParticle;
    engine::Ref<economy::SmartCurrencyView> _smartCurrencyView;
    engine::Ref<BoxView> _boxView;
    engine::Ref<ChestRewardFlow> _chestRewardFlow;
    float _delayBetween = 0.25f;

    std::deque<QueuedPayout> _payoutsQueue;
    engine::RoutineHandle _animationRoutine;
    bool _isQueueStarting = false;
    int _activeWrappers = 0;
    std::vector<const ParticleWrapper*> _flyToBoxActiveWrappers;
};

/// Opens the reward pop-up for the whole run and makes its currency bar known to all pop-ups.
void SetUpRewards();

/// The pop-up that shows what the player gets; economy::Rewards() is what grants it.
CurrencyPopUp& RewardsPopUp();

}  // namespace economy
