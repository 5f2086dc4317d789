#pragma once

#include <string>
#include <vector>

#include "config/iap_payout.h"
#include "engine/random.h"
#include "frame/saved.h"

namespace economy {

using config::IAPPayout;
using config::IAPPayoutType;
using Payouts = std::vector<IAPPayout>;

/// A reward whose amount is drawn anew each time, both ends included.
struct RangeIAPPayout : IAPPayout {
    int MinDrop = 0, MaxDrop = 0;
    RECORD_OF(IAPPayout, MinDrop, MaxDrop)
    USABLE(Cut(Amount, 0, Most(Type)), Cut(MinDrop, 0, Most(Type)), Cut(MaxDrop, 0, Most(Type)))

    void CalculateAmount(engine::Random& random = engine::Random::Shared());
    /// "5", or "3-7" before the amount was drawn.
    std::string GetAmountText() const;
};

/// A reward and what it costs in gems.
struct IAPPayoutByPrice {
    int Price = 0;
    IAPPayout Payout;
    RECORD(Price, Payout)
    USABLE(AsPrice(Price))
};

using frame::SafeSum;

}  // namespace economy
