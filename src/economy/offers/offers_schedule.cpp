#include "economy/offers/offers_schedule.h"

#include <algorithm>

#include "economy/purchases/iap_data.h"
#include "frame/time_utils.h"

namespace economy {

bool RemoteOfferWrapper::IsOpenAt(const frame::TimeSave& now) const {
    return Start.IsValid() && CriticalStart.IsValid() && Start <= now && now <= CriticalStart;
}

bool RemoteOffersConfig::IsCanActivate(IAPOfferData& offer) const {
    if (!IsEnable) return false;
    if (std::ranges::count(_ignoreIds, offer.Id)) return true;
    const std::string id = std::to_string(offer.Id);
    const auto now = frame::TimeUtils::NowTime();
    for (const auto& entry : ActiveOffers) {
        if (entry.OfferId != id) continue;
        if (entry.OverrideActivationCondition) offer.ActivationAttribute = entry.ActivationCondition;
        if (entry.OverrideShowCondition) offer.ShowAttribute = entry.ShowCondition;
        offer.Duration = entry.Duration;
        offer.Delay = entry.Delay;
        if (entry.IsOpenAt(now)) return true;
    }
    return false;
}

}  // namespace economy
