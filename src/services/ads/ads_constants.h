#pragma once

#include "frame/time_save.h"

/// What the game remembers about ads: how many the player has watched, and until when the player is free of
/// them. What was bought is kept in the account's cloud copy as well and joined with it at every load.
namespace services::AdsConstants {

inline const frame::SavedIntWrapper InterstitialViewsCount("InterstitialViewsKey");
/// Only those that paid out.
inline const frame::SavedIntWrapper RewardViewsCount("RewardedViewsKey");
inline const frame::SavedBoolWrapper IsNoAdsInfinity("IsNoAdsInfinity");
/// Whether the cloud copy takes part.
inline const frame::SavedBoolWrapper IsRestored("IsAdsConstantsRestored");

/// Joins the device's and the cloud's state: the later end counts, and ad-free for ever from either side.
void Initialize();
bool HasNoAds();
/// Seconds; negative when it has ended.
double NoAdsRemainingTime();

/// After the time that is left, if any.
void AddAdsDuration(double seconds);
void ActivateInfinityNoAds();
/// Stores when the ad-free time ends.
void Save(const frame::TimeSave& expiry);
/// For the debug panel.
void ClearAll();

}  // namespace services::AdsConstants
