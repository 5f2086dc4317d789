#pragma once

#include <vector>

#include "economy/iap_payout.h"
#include "engine/node.h"

namespace economy {

class ParticleWrapper;

/// The target of one type of reward, and the size of its icons.
struct PayoutTarget {
    IAPPayoutType Type;
    engine::Ref<engine::Node> Target;
    float Size = 100;
};

/// Lets the icons of several rewards fly from its node to their targets, one reward after another. A new show
/// replaces the running one. At the end the node is switched off.
class PayoutAnimation : public engine::Component {
  public:
    explicit PayoutAnimation(std::vector<PayoutTarget> targets, engine::Ref<engine::Node> rainbow = {})
        : _targets(std::move(targets)), _rainbow(std::move(rainbow)) {}
    void Show(const std::vector<IAPPayout>& payouts, bool isShowRainbow);
    void Show(engine::Vec2 worldPosition, const std::vector<IAPPayout>& payouts, bool isShowRainbow);
    void Hide() { GetNode().SetActive(false); }

  protected:
    void OnDisabled() override;

  private:
    engine::Routine Animate(std::vector<IAPPayout> payouts);
    void Spawn(const IAPPayout& payout);
    std::vector<PayoutTarget> _targets;
    engine::Ref<engine::Node> _rainbow;
    float _delayBetween = 0.25f, _endWait = 2;
    std::vector<engine::Ref<ParticleWrapper>> _activeParticle;
};

}  // namespace economy
