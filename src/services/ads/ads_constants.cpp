#include "services/ads/ads_constants.h"

#include <algorithm>

#include "config/player_attributes.h"
#include "frame/time_utils.h"
#include "services/ads/ad_service.h"
#include "services/cloud/remote_cloud_service.h"

namespace services {

using frame::Service;
using frame::TimeSave;
using frame::TimeUtils::NowTime;

namespace {

const frame::SavedTimeSaveWrapper expiredDateTime("NoAdsExpiredDateTimeSave");

TimeSave Expiry() {
    return expiredDateTime.IsHasSaves() ? expiredDateTime.Value() : NowTime();
}

/// None for a text that is no date.
TimeSave Date(const std::string& text) {
    TimeSave date = frame::FromJson<TimeSave>(text);
    return date.IsValid() ? date : TimeSave();
}

std::string Later(const std::string& cloud, const std::string& local) {
    TimeSave cloudDate = Date(cloud), localDate = Date(local);
    return !cloudDate || (localDate && localDate > cloudDate) ? local : cloud;
}

}  // namespace

void AdsConstants::Initialize() {
    TimeSave expiry = Expiry();
    if (IsRestored) {
        auto& cloud = Service<IRemoteCloudService>();
        cloud.SetMerge(expiredDateTime.Key(), Later);
        cloud.SetMerge(IsNoAdsInfinity.Key(), EitherTrue);
        if (TimeSave cloudExpiry = Date(cloud.GetString(expiredDateTime.Key())))
            expiry = std::max(expiry, cloudExpiry);
        if (cloud.GetString(IsNoAdsInfinity.Key(), "False") == "True")
            IsNoAdsInfinity = true;
        else if (IsNoAdsInfinity)
            ActivateInfinityNoAds();  // bought while the account was out of reach
    }
    Save(expiry);
    if (HasNoAds()) Service<IAdService>().NoAdsPurchased();
}

bool AdsConstants::HasNoAds() {
    return IsNoAdsInfinity || NoAdsRemainingTime() > 0;
}

double AdsConstants::NoAdsRemainingTime() {
    return Expiry().Date() - frame::TimeUtils::Now();
}

void AdsConstants::AddAdsDuration(double seconds) {
    if (!IsRestored) {
        IsRestored = true;
        Initialize();
    }
    Save((HasNoAds() ? std::max(Expiry(), NowTime()) : NowTime()).AddSeconds(seconds));
}

void AdsConstants::ActivateInfinityNoAds() {
    Service<IRemoteCloudService>().SetString(IsNoAdsInfinity.Key(), "True");
    IsNoAdsInfinity = true;
}

void AdsConstants::Save(const TimeSave& expiry) {
    expiredDateTime = expiry;
    if (IsRestored) Service<IRemoteCloudService>().SetString(expiredDateTime.Key(), frame::ToJson(expiry));
}

void AdsConstants::ClearAll() {
    Service<IRemoteCloudService>().SetString(IsNoAdsInfinity.Key(), "False");
    IsNoAdsInfinity = false;
    frame::SavedIntWrapper(config::AttributeNames::NO_Ads) = 0;
    Save(NowTime());
}

}  // namespace services
