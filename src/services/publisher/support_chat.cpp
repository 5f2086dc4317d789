#include "services/publisher/support_chat.h"

#include <fmt/format.h>

#include <algorithm>

#include "config/player_attributes.h"
#include "engine/time.h"
#include "frame/record.h"
#include "frame/time_utils.h"
#include "platform/device.h"
#include "platform/vesk_core.h"
#include "platform/vesk_log.h"
#include "services/publisher/vesk_analytics.h"
#include "services/publisher/vesk_user_data.h"

namespace services {

using platform::AnalyticsValue;
using platform::AnalyticsValues;

namespace {

AnalyticsValues Field(const char* type, std::string value) {
    return {{"type", type}, {"value", std::move(value)}};
}

std::string InstallDate() {
    const auto date = VeskUserData::InstallDate();
    return fmt::format("{:02}/{:02}/{:04} {:02}:{:02}:{:02}", date.Month, date.Day, date.Year, date.Hour,
                       date.Minute, date.Second);
}

void AddCreatives(AnalyticsValues& metadata, const char* name, platform::AdFormat format, bool onlyLast) {
    const auto ids = VeskUserData::RecentCreativeIds(format);
    if (onlyLast)
        metadata.emplace_back(std::string("last_") + name, ids.empty() ? "-" : ids.back());
    else
        metadata.emplace_back(fmt::format("last_{}_list", name), frame::ToJson(ids));
}

}  // namespace

AnalyticsValues VeskSupportChatConfigBuilder::BuildCustomIssueFields(const std::string& playerId,
                                                                     bool isPayer) {
    auto number = [](double value) { return Field("number", config::ToAttributeText(value)); };
    return {{"register_time", Field("singleline", InstallDate())},
            {"player_id", Field("singleline", playerId)},
            {"vendor_id", Field("singleline", "")},
            {"player_30d", number(VeskUserData::GetFilteredRevenue(30))},
            {"player_60d", number(VeskUserData::GetFilteredRevenue(60))},
            {"Is_Payer", Field("checkbox", isPayer ? "True" : "False")},
            {"player_ltv", number(VeskUserData::TotalAdRevenue() + VeskUserData::TotalPurchaseRevenue())}};
}

AnalyticsValues VeskSupportChatConfigBuilder::BuildMetadata() {
    auto& core = platform::VeskCore();
    AnalyticsValues metadata{
        {"ThirdPartySdks", frame::ToJson(core.InstalledSdks())},
        {"InstallDate", InstallDate()},
        {"PlayerTenure", int(VeskUserData::InstallDate().SecondsToNow() / engine::Time::SecondsInDay)},
        {"PlayTime", VeskAnalytics::GetTotalTimeInApp()},
        {"AdRevenue", VeskUserData::TotalAdRevenue()},
        {"IapRevenue", VeskUserData::TotalPurchaseRevenue()},
        {"VeskSdkVersions", frame::ToJson(core.GetVeskPackages())},
        {"device_id", platform::Device::Describe().Id},
        {"mediation_adapters", "{}"}};
    constexpr std::pair<const char*, platform::AdFormat> formats[] = {
        {"rewarded", platform::AdFormat::Rewarded},
        {"inter", platform::AdFormat::Interstitial},
        {"banner", platform::AdFormat::Banner}};
    for (bool onlyLast : {false, true})
        for (auto [name, format] : formats) AddCreatives(metadata, name, format, onlyLast);
    return metadata;
}

void VeskSupportChatConfigBuilder::GetFeedbackConfig(AnalyticsValues developerData,
                                                     std::function<void(const AnalyticsValues*)> answer) {
    platform::VeskCore().GetPersistentId([developerData, answer](const std::optional<std::string>& id) {
        if (!id) return answer(nullptr);
        platform::VeskCore().IsPayer([developerData, answer, id = *id](const std::optional<bool>& isPayer) {
            if (!isPayer) return answer(nullptr);
            AnalyticsValues metadata = BuildMetadata();
            for (const auto& [name, value] : developerData) {
                auto known = std::ranges::find(metadata, name, &AnalyticsValues::value_type::first);
                known == metadata.end() ? void(metadata.emplace_back(name, value))
                                        : void(known->second = value);
            }
            const AnalyticsValues config{{"cifs", BuildCustomIssueFields(id, *isPayer)},
                                         {"customMetadata", metadata}};
            answer(&config);
        });
    });
}

void VeskSupportChat::ShowConversation(AnalyticsValues additionalData, std::function<void(bool)> answer) {
    VeskSupportChatConfigBuilder::GetFeedbackConfig(
        std::move(additionalData), [chat = _chat, answer = std::move(answer)](const AnalyticsValues* config) {
            std::string error = config ? "" : "the player is not known";
            try {
                if (config) chat->ShowConversation(ToJson(*config));
            } catch (const std::exception& thrown) {
                error = thrown.what();
            }
            if (!error.empty())
                platform::VeskLog::LogError("[ZMH]: Failed to show conversation: " + error,
                                            platform::VeskLog::Level::Minimal);
            if (answer) answer(error.empty());
        });
}

}  // namespace services
