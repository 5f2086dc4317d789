#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace platform {

struct AnalyticsValue;
/// Names and values, in the order in which they are sent.
using AnalyticsValues = std::vector<std::pair<std::string, AnalyticsValue>>;
struct AnalyticsValue
    : std::variant<bool, int, double, std::string, AnalyticsValues, std::vector<AnalyticsValues>> {
    using variant::variant;
};
std::string ToJson(const AnalyticsValues& values);

/// Something that happened in the game, on its way to one of the services that count such things.
struct AnalyticsEvent {
    enum class Service {
        Publisher,
        Second,          ///< The second analytics service.
        RemoteSettings,  ///< The analytics companion of the remote settings.
        Attribution,
    };
    Service To = Service::Publisher;
    std::string Call;
    AnalyticsValues Args;
    /// The player's state at that moment, by subject: "economy_data", "merge_data".
    AnalyticsValues Groups;
};

/// Takes all events. The services themselves transport and repeat them, so there is no answer.
class IAnalyticsBackend {
  public:
    virtual ~IAnalyticsBackend() = default;
    virtual void Send(const AnalyticsEvent& event) = 0;
};

/// Writes each event as one line of the log.
class LocalAnalytics : public IAnalyticsBackend {
  public:
    void Send(const AnalyticsEvent& event) override;
};

/// Something that a transaction took or gave.
struct Product {
    struct Item {
        std::string itemName, itemType;
        double itemAmount = 0;
    };
    struct VirtualCurrency {
        std::string virtualCurrencyName, virtualCurrencyType;
        double virtualCurrencyAmount = 0;
    };
    struct RealCurrency {
        std::string realCurrencyType;  ///< The ISO code.
        double realCurrencyAmount = 0;
    };
    std::vector<Item> items;
    std::vector<VirtualCurrency> virtualCurrencies;
    std::optional<RealCurrency> realCurrency;
};

struct Reward {
    std::string rewardName;
    Product rewardProducts;
};
AnalyticsValues Describe(const Product& product);
AnalyticsValues Describe(const Reward& reward);

}  // namespace platform
