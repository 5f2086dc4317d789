#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "frame/time_save.h"

namespace economy {

class IAPOfferData;

/// A stretch of time in which an offer may start, and how it runs then.
struct RemoteOfferWrapper {
    std::string OfferId;
    frame::TimeSave Start, CriticalStart;  ///< From when until when, both included.
    frame::TimeSave End;
    int Duration = 0, Delay = 0;
    bool OverrideActivationCondition = false;
    config::ConditionWrapper ActivationCondition = config::ConditionWrapper::None();
    bool OverrideShowCondition = false;
    config::ConditionWrapper ShowCondition = config::ConditionWrapper::None();
    RECORD(OfferId, Start, CriticalStart, End, Duration, Delay, OverrideActivationCondition,
           ActivationCondition, OverrideShowCondition, ShowCondition)
    USABLE(IsDuration(Duration), IsDuration(Delay))

    bool IsOpenAt(const frame::TimeSave& now) const;
};

/// The calendar of offers. While it is enabled, only what stands in it may start; what runs already goes on.
struct RemoteOffersConfig {
    static constexpr char ConfigKey[] = "RemoteOffersConfig";
    bool IsEnable = false;
    std::vector<RemoteOfferWrapper> ActiveOffers;
    std::vector<int> _ignoreIds;  ///< Offers that follow only their own rules.
    RECORD(IsEnable, ActiveOffers, _ignoreIds)

    /// Gives the offer the duration, delay and conditions of its entries up to the one that is open, or of
    /// the last. They stay with the offer for the rest of the run.
    bool IsCanActivate(IAPOfferData& offer) const;
};

}  // namespace economy
