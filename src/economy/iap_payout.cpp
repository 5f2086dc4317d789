#include "economy/iap_payout.h"

#include <algorithm>
#include <limits>

namespace economy {

void RangeIAPPayout::CalculateAmount(engine::Random& random) {
    Amount = random.Range(MinDrop, SafeSum(std::max(MinDrop, MaxDrop), 1));
}

std::string RangeIAPPayout::GetAmountText() const {
    auto least = std::to_string(MinDrop);
    return MinDrop == MaxDrop ? std::to_string(Amount) : least + "-" + std::to_string(MaxDrop);
}

int SafeSum(int64_t a, int64_t b) {
    using Limits = std::numeric_limits<int>;
    return int(std::clamp<int64_t>(a + b, Limits::min(), Limits::max()));
}

}  // namespace economy
