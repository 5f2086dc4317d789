#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "frame/time_save.h"

namespace economy {

class IAPOfferData;

/// A period in which an offer may start, with the offer's settings for that period.
struct RemoteOfferWrapper {
    std::string OfferId;
    frame::TimeSave Start, CriticalStart;  ///< The offer can start between these, both included.
    frame::TimeSave End;
    int Duration = 0, Delay = 0;
    bool OverrideActivationCondition = false;
    config::ConditionWrapper ActivationCondition = config::ConditionWrapper::None();
    bool OverrideShowCondition = false;
    config::ConditionWrapper ShowCondition = config::ConditionWrapper::None();
    RECORD(OfferId, Start, CriticalStart, End, Duration, Delay, OverrideActivationCondition,
           ActivationCondition, OverrideShowCondition, ShowCondition)
    USABLE(AsDuration(Duration), AsDuration(Delay))

    bool IsOpenAt(const frame::TimeSave& now) const;
};

/// The calendar of offers. While it is enabled, only offers listed in it may start. Offers that already run
/// go on.
struct RemoteOffersConfig {
    static constexpr char ConfigKey[] = "RemoteOffersConfig";
    bool IsEnable = false;
    std::vector<RemoteOfferWrapper> ActiveOffers;
    std::vector<int> _ignoreIds;  ///< Offers that follow only their own rules.
    RECORD(IsEnable, ActiveOffers, _ignoreIds)

    /// Whether the offer may start now. Gives it the duration, delay and conditions of its entries up to the
    /// open one, or of all when none is open. The offer keeps them while the game runs.
    bool IsCanActivate(IAPOfferData& offer) const;
};

}  // namespace economy
