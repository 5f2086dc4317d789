/*
 * Replaces the grant of a delivery payout with one that adds its amount to a saved counter.
 */
#include "app/neighbours.h"

#include <algorithm>

#include "economy/currency/payout_handler.h"
#include "frame/saved.h"

namespace app {

void CountDeliveriesForLater(economy::PayoutHandler& payouts) {
    payouts[economy::IAPPayoutType::delivery].Grant =
        [saved = frame::SavedIntWrapper("delivery_ready_to_send_count")](const economy::IAPPayout& payout,
                                                                         auto&) {
            // A negative amount counts as 0, so a payout can't lower the count.
            saved = economy::SafeSum(saved, std::max(0, payout.Amount));
        };
}

}  // namespace app
