/*
 * Plays rewards as bursts of icons: Show ends the last run, Animate spawns a burst per payout with
 * a pause after each, and OnDisabled destroys the bursts that are left.
 */
#include "economy/rewards/payout_animation.h"

#include <algorithm>

#include "economy/rewards/particle_wrapper.h"
#include "economy/rewards_service.h"

namespace economy {

void PayoutAnimation::Show(const std::vector<IAPPayout>& payouts, bool isShowRainbow) {
    // An empty list leaves a running show alone.
    if (payouts.empty()) return;
    Hide();
    GetNode().SetActive(true);
    if (_rainbow) _rainbow->SetActive(isShowRainbow);
    Run(Animate(payouts));
}

void PayoutAnimation::Show(engine::Vec2 worldPosition, const std::vector<IAPPayout>& payouts,
                           bool isShowRainbow) {
    GetNode().SetWorldPosition(worldPosition);
    Show(payouts, isShowRainbow);
}

// Takes the payouts by value: the routine goes on after Show has returned, when the caller's list
// may be gone.
engine::Routine PayoutAnimation::Animate(std::vector<IAPPayout> payouts) {
    for (const auto& payout : payouts) {
        Spawn(payout);
        co_await engine::Seconds(_delayBetween);
    }
    co_await engine::Seconds(_endWait);
    Hide();
}

void PayoutAnimation::Spawn(const IAPPayout& payout) {
    auto sprite = Rewards().GetSprite(payout);
    auto target = std::ranges::find(_targets, payout.Type, &PayoutTarget::Type);
    if (!sprite || target == _targets.end() || !target->Target) return;
    auto& burst = ParticleWrapper::Build(GetNode());
    _activeParticle.emplace_back(burst);
    // An amount of 0 still gives one icon, and 500 gives 25.
    burst.Initialize(std::clamp(payout.Amount, 1, 25), std::move(sprite), target->Size, engine::Clear, {});
    burst.StartEffect(target->Target, {}, {});
}

void PayoutAnimation::OnDisabled() {
    for (auto& burst : std::exchange(_activeParticle, {}))
        if (burst) burst->GetNode().Destroy();
}

}  // namespace economy
