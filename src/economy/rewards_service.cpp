#include "economy/rewards_service.h"

#include <algorithm>

#include "economy/purchases/iap_service.h"
#include "engine/log.h"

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
    std::string name = spriteName;
    std::ranges::transform(name, name.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return !name.empty() && engine::Sprites::Has(name) ? engine::Sprites::Get(name) : nullptr;
}

}  // namespace economy
