#include "services/publisher/vesk_user_data.h"

#include <limits>

#include "config/player_attributes.h"
#include "frame/time_utils.h"
#include "platform/vesk_log.h"
#include "services/analytics/sources.h"

namespace services {

using frame::TimeSave;
using frame::TimeUtils::NowTime;

namespace {

constexpr size_t RecentCreatives = 10;

struct DayRevenue {
    TimeSave Day;
    double Revenue = 0;
    RECORD(Day, Revenue)
};

const frame::SavedStringWrapper installDate("vesk_install_date"), installVersion("vesk_install_version");
const frame::SavedRecord<std::vector<DayRevenue>> adRevenue("vesk_ad_revenue");

frame::SavedRecord<std::vector<std::string>> Creatives(platform::AdFormat format) {
    return frame::SavedRecord<std::vector<std::string>>(std::string("vesk_creatives_") + Name(format));
}

double AdRevenueSince(const TimeSave& day) {
    double sum = 0;
    for (const auto& entry : adRevenue.Value())
        if (entry.Day.IsValid() && entry.Day >= day) sum += entry.Revenue;
    return sum;
}

}  // namespace

void VeskUserData::RememberInstall() {
    if (installDate.IsHasSaves()) return;
    installDate = frame::ToJson(NowTime());
    installVersion = config::ApplicationVersion;
}

TimeSave VeskUserData::InstallDate() {
    const std::string text = installDate;
    if (text.empty()) return NowTime();
    if (auto date = frame::TryFromJson<TimeSave>(text); date && date->IsValid()) return *date;
    platform::VeskLog::LogWarning(
        "[VeskUserData] Could not parse InstallDate '" + text + "'. Returning UtcNow.",
        platform::VeskLog::Level::Minimal);
    return NowTime();
}

std::string VeskUserData::InstallVersion() {
    return installVersion;
}

void VeskUserData::AdSeen(const platform::IAds::Impression& ad) {
    auto ids = Creatives(ad.Format).Value();
    ids.push_back(ad.CreativeId);
    if (ids.size() > RecentCreatives) ids.erase(ids.begin());
    Creatives(ad.Format).SetValue(ids);

    if (ad.Revenue <= 0) return;
    auto days = adRevenue.Value();
    const auto today = NowTime().StartOfDay();
    if (days.empty() || days.back().Day != today) days.push_back({today});
    days.back().Revenue += ad.Revenue;
    adRevenue.SetValue(days);
}

std::vector<std::string> VeskUserData::RecentCreativeIds(platform::AdFormat format) {
    return Creatives(format).Value();
}

double VeskUserData::TotalAdRevenue() {
    return AdRevenueSince({1, 1, 1});
}

double VeskUserData::TotalPurchaseRevenue() {
    return Sources.Spent(std::numeric_limits<int>::max());
}

double VeskUserData::GetFilteredRevenue(int days) {
    return AdRevenueSince(NowTime().AddDays(-days).StartOfDay()) + Sources.Spent(days);
}

}  // namespace services
