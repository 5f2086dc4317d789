#pragma once

#include "frame/time_save.h"

/// What the game remembers about ads: how many the player has watched, and how long the player is free of
/// them. Bought time is also kept in the account's cloud copy; every load joins the two.
namespace services::AdsConstants {

inline const frame::SavedIntWrapper InterstitialViewsCount("InterstitialViewsKey");
/// Counts only ads that gave their reward.
inline const frame::SavedIntWrapper RewardViewsCount("RewardedViewsKey");
inline const frame::SavedBoolWrapper IsNoAdsInfinity("IsNoAdsInfinity");
/// Whether the cloud copy takes part.
inline const frame::SavedBoolWrapper IsRestored("IsAdsConstantsRestored");

/// Joins the device's and the cloud's state. The later end counts; if either says "for ever", the player
/// stays ad-free.
void Initialize();
bool HasNoAds();
/// Seconds; negative when it has ended.
double NoAdsRemainingTime();

/// Adds ad-free time to the time that is left.
void AddAdsDuration(double seconds);
/// Sets the end of what was given while only the device's clock was known. Called at each load.
void BeginUnconfirmed();
void ActivateInfinityNoAds();
/// Stores when the ad-free time ends.
void Save(const frame::TimeSave& expiry);
/// For the debug panel.
void ClearAll();

}  // namespace services::AdsConstants
