#include "services/publisher/vesk_analytics.h"

namespace services {

using platform::AnalyticsValues;

namespace {

/// Adds an empty value when the name is new.
platform::AnalyticsValue& Find(AnalyticsValues& values, const std::string& name) {
    for (auto& [known, value] : values)
        if (known == name) return value;
    return values.emplace_back(name, platform::AnalyticsValue()).second;
}

}  // namespace

AnalyticsValues VeskAnalytics::Args(const Mission& mission) {
    return {{"missionType", mission.Type},
            {"missionName", mission.Name},
            {"missionID", mission.Id},
            {"missionAttempt", mission.Attempt}};
}

void VeskAnalytics::Send(const char* call, AnalyticsValues args, AnalyticsValues data) {
    if (!_balances.empty()) args.emplace_back("balances", _balances);
    if (!_developerData.empty()) args.emplace_back("developerData", _developerData);
    _backend.Send({platform::AnalyticsEvent::Service::Publisher, call, std::move(args), std::move(data)});
}

void VeskAnalytics::MissionCompleted(const Mission& mission, AdditionalData data, const Reward* reward) {
    auto args = Args(mission);
    if (reward) args.emplace_back("reward", Describe(*reward));
    Send("MissionCompleted", std::move(args), data);
}

void VeskAnalytics::PowerUpUsed(const Mission& mission, const std::string& powerUpName, AdditionalData data) {
    Send("PowerUpUsed",
         {{"missionID", std::to_string(mission.Id)},
          {"missionType", mission.Type},
          {"missionAttempt", mission.Attempt},
          {"powerUpName", powerUpName},
          {"missionName", mission.Name}},
         data);
}

void VeskAnalytics::AbCohort(const std::string& experimentName, const std::string& experimentCohort) {
    Send("AbCohort", {{"experimentName", experimentName}, {"experimentCohort", experimentCohort}});
}

void VeskAnalytics::ShopEntered(const std::string& shopName) {
    Send("ShopEntered", {{"shopName", shopName}});
}

void VeskAnalytics::ProductViewed(const std::string& productId, const std::string& productName,
                                  AdditionalData data) {
    Send("ProductViewed", {{"viewedProductID", productId}, {"viewedProductName", productName}}, data);
}

void VeskAnalytics::UiInteraction(const std::string& uiAction, const std::string& uiName,
                                  const std::string& uiLocation, const std::string& uiType,
                                  AdditionalData data) {
    AnalyticsValues args{{"uiAction", uiAction}, {"uiName", uiName}, {"uiLocation", uiLocation}};
    if (!uiType.empty()) args.emplace_back("uiType", uiType);
    Send("UiInteraction", std::move(args), data);
}

void VeskAnalytics::Economy(const std::string& transactionName, const Product& spent, const Product& received,
                            const std::string& placement, AdditionalData data) {
    Send("Economy",
         {{"transactionName", transactionName},
          {"spent", Describe(spent)},
          {"received", Describe(received)},
          {"placement", placement}},
         data);
}

void VeskAnalytics::IAPPurchase(const std::string& productId, const Product& spent, const Product& received) {
    Send("IAPPurchase",
         {{"productID", productId}, {"spent", Describe(spent)}, {"received", Describe(received)}});
}

void VeskAnalytics::ErrorEvent(config::ErrorEventType type, const std::string& message) {
    Send("ErrorEvent", {{"errorType", int(type)}, {"message", message}});
}

void VeskAnalytics::DebugEvent(const std::string& message, AnalyticsValues data) {
    Send("DebugEvent", {{"message", message}}, std::move(data));
}

void VeskAnalytics::SetCurrencyBalance(const std::string& type, const std::string& name, int balance) {
    Find(_balances, type + "/" + name) = balance;
}

void VeskAnalytics::AddDeveloperData(const std::string& name, const std::string& value) {
    auto& known = Find(_developerData, name);
    if (known == platform::AnalyticsValue()) known = value;
}

}  // namespace services
