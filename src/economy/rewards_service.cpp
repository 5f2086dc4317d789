#include "economy/rewards_service.h"

#include <algorithm>

#include "economy/purchases/iap_service.h"
#include "engine/log.h"
#include "engine/utf8.h"

namespace economy {

using engine::log::Guard;

RewardsService& Rewards() {
    return frame::Service<IIAPService>();
}

void RewardsService::HandlePayouts(const Payouts& payouts, const std::string& incomePlacement) {
    ONPurchaseComplete.Raise(payouts);
    Grant(payouts, incomePlacement);
}

void RewardsService::Grant(const Payouts& payouts, const std::string& incomePlacement) {
    // One reward that can't be given must not cost the player the others.
    for (const auto& payout : payouts)
        Guard("Reward", [&] { _payouts.HandlePayout(payout, incomePlacement); });
}

engine::Sprite RewardsService::GetSprite(const std::string& spriteName) const {
    const std::string name = engine::Utf8::LowerCase(spriteName);
    return !name.empty() && engine::Sprites::Has(name) ? engine::Sprites::Get(name) : nullptr;
}

}  // namespace economy
