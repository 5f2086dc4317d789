/*
 * Lets economy services be tested without a screen, an account or a network. The cloud keeps its
 * values in a map that tests can read and fill, and analytics events are turned into text in a
 * list.
 */
#pragma once

#include <gmock/gmock.h>

#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/purchases/iap_service.h"
#include "frame/clock.h"
#include "services/analytics/analytics_service.h"
#include "services/cloud/remote_cloud_service.h"
#include "support/settings.h"

namespace economy {

/// The account's copy, always there.
struct Cloud : services::IRemoteCloudService {
    bool IsInitialized() const override { return true; }
    // The callback is never called, so code under test must rely on IsInitialized.
    void Initialize(std::function<void(bool)>) override {}
    std::string GetString(const std::string& key, const std::string& fallback) const override {
        auto found = texts.find(key);
        return found == texts.end() ? fallback : found->second;
    }
    void SetString(const std::string& key, const std::string& value) override { texts[key] = value; }
    void ClearAll() override { texts.clear(); }
    // Merge rules are ignored: a later SetString simply replaces the value.
    void SetMerge(const std::string&, Merge) override {}
    std::string ToString() const override { return {}; }
    std::map<std::string, std::string> texts;
};

/// A new player's economy: nothing stored, a clock that only the test moves, and every event on record.
class EconomyTest : public frame::ClockTest {
  protected:
    struct Backend : platform::IAnalyticsBackend {
        explicit Backend(std::vector<std::string>& sent) : sent(sent) {}
        void Send(const platform::AnalyticsEvent& event) override {
            // An event is recorded as its call, a space and its arguments as JSON.
            sent.push_back(event.Call + " " + ToJson(event.Args));
        }
        std::vector<std::string>& sent;
    };
    // Declared before analytics, whose backend keeps a reference to it.
    std::vector<std::string> sent;
    services::AnalyticsService analytics{std::make_unique<Backend>(sent)};
};

}  // namespace economy
