#pragma once

#include <string>
#include <vector>

#include "frame/time_save.h"
#include "platform/ads.h"

/// What the publisher's core remembers about the player, for its notices and for support. Money is in US
/// dollars.
namespace services::VeskUserData {

/// Once a run, as soon as the clock can be trusted; only the first time counts.
void RememberInstall();
/// Now, while it is not known.
frame::TimeSave InstallDate();
/// Empty while it is not known.
std::string InstallVersion();

void AdSeen(const platform::IAds::Impression& ad);
/// The newest last.
std::vector<std::string> RecentCreativeIds(platform::AdFormat format);

double TotalAdRevenue();
double TotalPurchaseRevenue();
/// Of ads and purchases in the last so many days.
double GetFilteredRevenue(int days);

}  // namespace services::VeskUserData
