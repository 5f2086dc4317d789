#include "economy/iap_payout.h"

#include <algorithm>

namespace economy {

void RangeIAPPayout::CalculateAmount(engine::Random& random) {
    Amount = random.Range(MinDrop, SafeSum(std::max(MinDrop, MaxDrop), 1));
}

std::string RangeIAPPayout::GetAmountText() const {
    auto least = std::to_string(MinDrop);
    return MinDrop == MaxDrop ? std::to_string(Amount) : least + "-" + std::to_string(MaxDrop);
}

}  // namespace economy
