/*
 * Keeps the end of the player's ad-free time as a saved date, whose cloud copy is read and written
 * only while IsRestored is set. Initialize joins the two copies and tells the ad service if the
 * player is free of ads. Time granted under an untrusted clock waits in a separate store until
 * BeginUnconfirmed turns it into a date.
 */
#include "services/ads/ads_constants.h"

#include <algorithm>

#include "config/player_attributes.h"
#include "frame/moments.h"
#include "frame/remote_time.h"
#include "frame/time_utils.h"
#include "services/ads/ad_service.h"
#include "services/cloud/remote_cloud_service.h"

namespace services {

using frame::Service;
using frame::TimeSave;
using frame::TimeUtils::NowTime;

namespace {

const frame::SavedTimeSaveWrapper expiredDateTime("NoAdsExpiredDateTimeSave");
// Takes its key from expiredDateTime, so it must stay defined after it: objects in one source file
// are constructed in order of definition.
const frame::UnconfirmedTime unconfirmed(expiredDateTime.Key());

/// Below 0 once it is over.
double ConfirmedSecondsLeft() {
    return expiredDateTime.IsHasSaves() ? -expiredDateTime.Value().SecondsToNow() : 0;
}

/// None for a text that is no date.
TimeSave Date(const std::string& text) {
    TimeSave date = frame::FromJson<TimeSave>(text);
    return date.IsValid() ? date : TimeSave();
}

// Compares parsed dates but returns the chosen text unchanged. Equal dates keep the cloud's text;
// an unreadable cloud text gives way to the local one.
std::string Later(const std::string& cloud, const std::string& local) {
    TimeSave cloudDate = Date(cloud), localDate = Date(local);
    return !cloudDate || (localDate && localDate > cloudDate) ? local : cloud;
}

}  // namespace

void AdsConstants::Initialize() {
    TimeSave expiry = expiredDateTime;
    if (IsRestored) {
        auto& cloud = Service<IRemoteCloudService>();
        cloud.SetMerge(expiredDateTime.Key(), Later);
        cloud.SetMerge(IsNoAdsInfinity.Key(), EitherTrue);
        if (TimeSave cloudExpiry = Date(cloud.GetString(expiredDateTime.Key())))
            if (!expiry || expiry < cloudExpiry) expiry = cloudExpiry;
        // The flag travels as the text "True" or "False", so the spelling here must match what
        // ActivateInfinityNoAds and ClearAll write.
        if (cloud.GetString(IsNoAdsInfinity.Key(), "False") == "True")
            IsNoAdsInfinity = true;
        else if (IsNoAdsInfinity)
            ActivateInfinityNoAds();  // bought while the account was out of reach
    }
    // Writes the joined date back to both copies. With no date on either side nothing is stored.
    if (expiry) Save(expiry);
    if (HasNoAds()) Service<IAdService>().NoAdsPurchased();
}

bool AdsConstants::HasNoAds() {
    return IsNoAdsInfinity || NoAdsRemainingTime() > 0;
}

double AdsConstants::NoAdsRemainingTime() {
    const double left = ConfirmedSecondsLeft();
    // Expired time is raised to 0 first, so it can't eat into the unconfirmed grant: -500 and 3600
    // give 3600, not 3100.
    return unconfirmed.IsHasSaves() ? std::max(0.0, left) + unconfirmed.SecondsLeft() : left;
}

void AdsConstants::AddAdsDuration(double seconds) {
    if (!IsRestored) {
        // Must be set before Initialize, which skips the cloud otherwise; the new time is then
        // added to the joined end.
        IsRestored = true;
        Initialize();
    }
    if (!frame::IsTimeTrusted()) return unconfirmed.Add(seconds, std::max(0.0, ConfirmedSecondsLeft()));
    const TimeSave now = NowTime(), end = expiredDateTime.IsHasSaves() ? expiredDateTime.Value() : now;
    // Counts from the later of now and the old end. Adding 3600 with 600 seconds left gives 4200
    // from now; adding it after expiry gives 3600.
    Save(std::max(now, end).AddSeconds(seconds));
}

void AdsConstants::BeginUnconfirmed() {
    if (!unconfirmed.IsHasSaves() || !frame::IsTimeTrusted()) return;
    // The trusted clock checked above makes this take the dated branch. The remaining seconds must
    // be read before Delete.
    AddAdsDuration(unconfirmed.SecondsLeft());
    unconfirmed.Delete();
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
    unconfirmed.Delete();
    Save(NowTime());
}

}  // namespace services
