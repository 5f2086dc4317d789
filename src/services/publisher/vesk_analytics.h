#pragma once

#include <string>
#include <vector>

#include "config/error_events.h"
#include "frame/time_calculates.h"
#include "services/analytics/additional_data.h"

namespace services {

using platform::Product;
using platform::Reward;

/// A part of the game that begins, advances and ends, such as a level.
struct Mission {
    std::string Type, Name;
    int Id = 1, Attempt = 1;
};

/// The publisher's analytics package: every call records one event.
class VeskAnalytics {
  public:
    explicit VeskAnalytics(platform::IAnalyticsBackend& backend) : _backend(backend) {}

    void MissionStarted(const Mission& mission, AdditionalData data = {}) {
        Send("MissionStarted", Args(mission), data);
    }
    void MissionStep(const Mission& mission, AdditionalData data = {}) {
        Send("MissionStep", Args(mission), data);
    }
    void MissionCompleted(const Mission& mission, AdditionalData data = {}, const Reward* reward = nullptr);
    void MissionFailed(const Mission& mission, AdditionalData data = {}) {
        Send("MissionFailed", Args(mission), data);
    }
    void PowerUpUsed(const Mission& mission, const std::string& powerUpName, AdditionalData data);
    void AbCohort(const std::string& experimentName, const std::string& experimentCohort);
    void ShopEntered(const std::string& shopName);
    void ProductViewed(const std::string& productId, const std::string& productName, AdditionalData data);
    /// An empty type is left out.
    void UiInteraction(const std::string& uiAction, const std::string& uiName, const std::string& uiLocation,
                       const std::string& uiType, AdditionalData data);
    void Economy(const std::string& transactionName, const Product& spent, const Product& received,
                 const std::string& placement, AdditionalData data);
    /// Something was bought for money, which is what was spent.
    void IAPPurchase(const std::string& productId, const Product& spent, const Product& received);
    void ErrorEvent(config::ErrorEventType type, const std::string& message);
    void DebugEvent(const std::string& message, platform::AnalyticsValues data);

    // Both values are sent with every later event.
    void SetCurrencyBalance(const std::string& type, const std::string& name, int balance);
    /// A name that is there already keeps its value.
    void AddDeveloperData(const std::string& name, const std::string& value);

    /// Seconds.
    static int GetTotalTimeInApp() { return frame::TimeCalculates::TotalOnlineTime(); }

  private:
    static platform::AnalyticsValues Args(const Mission& mission);
    void Send(const char* call, platform::AnalyticsValues args, const AdditionalData& data = {}) {
        Send(call, std::move(args), data.Values());
    }
    void Send(const char* call, platform::AnalyticsValues args, platform::AnalyticsValues data);

    platform::IAnalyticsBackend& _backend;
    platform::AnalyticsValues _balances, _developerData;
};

}  // namespace services
