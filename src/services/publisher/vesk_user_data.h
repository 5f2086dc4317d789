#pragma once

#include <string>
#include <vector>

#include "frame/time_save.h"
#include "platform/ads.h"

/// What the publisher's core remembers about the player, for notices and support. Money is in US dollars.
namespace services::VeskUserData {

/// Call it once a run, as soon as the clock can be trusted. Only the first call ever counts.
void RememberInstall();
/// The present time while the date is not known.
frame::TimeSave InstallDate();
/// Empty while it is not known.
std::string InstallVersion();

void AdSeen(const platform::IAds::Impression& ad);
/// The newest last.
std::vector<std::string> RecentCreativeIds(platform::AdFormat format);

double TotalAdRevenue();
double TotalPurchaseRevenue();
/// The revenue from ads and purchases in the last `days` days.
double GetFilteredRevenue(int days);

}  // namespace services::VeskUserData
