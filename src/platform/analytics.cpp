/*
 * Builds nested name-value lists from products and rewards, and turns such lists into JSON text by
 * walking them recursively. The local backend logs that text beside the service and the call it
 * was meant for.
 */
#include "platform/analytics.h"

#include <nlohmann/json.hpp>

#include "engine/log.h"

namespace platform {

namespace {

using Json = nlohmann::ordered_json;

// Ordered JSON keeps the members in list order, where the library's default sorts them by name. If
// a name occurs twice, the later value replaces the earlier one.
Json ToObject(const AnalyticsValues& values) {
    auto object = Json::object();
    for (const auto& [name, value] : values)
        std::visit(
            [&object, &name]<class T>(const T& plain) {
                // The array is assigned before its loop runs, so an empty vector gives [] and not
                // null.
                if constexpr (std::is_same_v<T, AnalyticsValues>)
                    object[name] = ToObject(plain);
                else if constexpr (std::is_same_v<T, std::vector<AnalyticsValues>>)
                    for (object[name] = Json::array(); const auto& item : plain)
                        object[name].push_back(ToObject(item));
                else
                    object[name] = plain;
            },
            static_cast<const AnalyticsValue::variant&>(value));
    return object;
}

}  // namespace

std::string ToJson(const AnalyticsValues& values) {
    // An indent of -1 keeps the text on one line. Bytes that are not valid UTF-8 are replaced,
    // where the default handler would throw.
    return ToObject(values).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

void LocalAnalytics::Send(const AnalyticsEvent& event) {
    // Indexed by the enum's number, so the names must stay in the order of
    // AnalyticsEvent::Service.
    static constexpr const char* services[] = {"publisher", "second", "remote settings", "attribution"};
    engine::log::Info("Analytics (local) {}: {} {} {}", services[int(event.To)], event.Call,
                      ToJson(event.Args), event.Groups.empty() ? "" : ToJson(event.Groups));
}

AnalyticsValues Describe(const Product& product) {
    std::vector<AnalyticsValues> items, currencies;
    for (const auto& item : product.items)
        items.push_back(
            {{"itemName", item.itemName}, {"itemType", item.itemType}, {"itemAmount", item.itemAmount}});
    for (const auto& currency : product.virtualCurrencies)
        currencies.push_back({{"virtualCurrencyName", currency.virtualCurrencyName},
                              {"virtualCurrencyType", currency.virtualCurrencyType},
                              {"virtualCurrencyAmount", currency.virtualCurrencyAmount}});
    AnalyticsValues values{{"items", items}, {"virtualCurrencies", currencies}};
    // Absent real money is left out, while an empty product still gives both arrays:
    // {"items":[],"virtualCurrencies":[]}.
    if (const auto& money = product.realCurrency)
        values.push_back(
            {"realCurrency", AnalyticsValues{{"realCurrencyType", money->realCurrencyType},
                                             {"realCurrencyAmount", money->realCurrencyAmount}}});
    return values;
}

AnalyticsValues Describe(const Reward& reward) {
    return {{"rewardName", reward.rewardName}, {"rewardProducts", Describe(reward.rewardProducts)}};
}

}  // namespace platform
