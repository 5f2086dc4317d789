/*
 * Builds a working economy in the service container, with local implementations of ads, store,
 * account and analytics. RegisterSingle hands back the service it stores, and later constructors
 * take that reference, so analytics comes first and purchases come after currencies and energy.
 * The connecting and initializing calls follow the last registration. Tests then reach the
 * purchases through Iap and find what they tap by its text.
 */
#pragma once

#include "config/player_attributes.h"
#include "economy/connect_services.h"
#include "economy/purchases/iap_service.h"
#include "engine/time.h"
#include "frame/audio_service.h"
#include "frame/vibration_service.h"
#include "platform/local_ads.h"
#include "platform/local_games_service.h"
#include "platform/local_store.h"
#include "services/ads/ad_service.h"
#include "services/analytics/analytics_service.h"
#include "services/cloud/authenticator_service.h"
#include "services/cloud/remote_cloud_service.h"
#include "support/settings.h"
#include "support/temporary_folder.h"
#include "ui/screen.h"

namespace economy {

/// The whole economy with its shipped configuration, on a screen.
class EconomyScreen : public Screen {
  protected:
    // Members are initialized before this body runs, so the temporary folder exists when its path
    // is taken below.
    EconomyScreen() {
        engine::Preferences::DeleteAll();
        auto& container = frame::AllServices::Container();
        auto& analytics = container.RegisterSingle<services::IAnalyticsService>(
            std::make_unique<services::AnalyticsService>(std::make_unique<platform::LocalAnalytics>()));
        container.RegisterSingle<services::IAdService>(
            std::make_unique<services::AdService>(analytics, std::make_unique<platform::LocalAds>()));
        // One account object is shared, so signing in and storing values concern the same account.
        auto games = std::make_shared<platform::LocalGamesService>(folder.Path());
        auto& authenticator = container.RegisterSingle<services::IAuthenticatorService>(
            std::make_unique<services::AuthenticatorService>(games));
        container.RegisterSingle<services::IRemoteCloudService>(
            std::make_unique<services::RemoteSavedValuesService>(games, authenticator));
        auto& currencies = container.RegisterSingle<IMultiCurrencyStorage>(
            std::make_unique<MultiCurrencyStorage>(analytics));
        auto& energy = container.RegisterSingle<IEnergyService>(
            std::make_unique<EnergyService>(analytics, [](const std::string&) {}));
        container.RegisterSingle<IIAPService>(std::make_unique<IAPService>(
            currencies, energy, analytics, std::make_unique<platform::LocalStore>()));
        container.RegisterSingle<frame::IAudioService>(
            std::make_unique<frame::AudioService>(frame::AudioServiceData{}, "unused", [] { return false; }));
        container.RegisterSingle<frame::IVibrationService>(std::make_unique<frame::VibrationService>());
        ConnectServices();
        InitializeCurrencies();
        InitializeServices();
    }
    ~EconomyScreen() override {
        // Attributes that a test registers, such as its level, are static and would otherwise
        // still hold in the next test.
        config::GameAttributeValues::Reset();
        services::Sources = {};
    }
    IAPService& Iap() { return frame::Service<IIAPService>(); }
    /// The button with that text.
    engine::Node& Button(engine::Node& root, const std::string& text) {
        std::vector<engine::Label*> labels;
        root.CollectInChildren(labels);
        // The first active match wins and its label's parent is taken as the button. Hidden labels
        // are passed over, so a hidden button counts as missing.
        for (auto* label : labels)
            if (label->Text() == text && label->GetNode().IsActive()) return *label->GetNode().Parent();
        // Throwing makes the lookup a check in itself: a test may call Button and ignore the
        // result.
        throw std::runtime_error("no button " + text);
    }

    test::Settings settings;
    test::TemporaryFolder folder;
    engine::Node& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Test", engine::Layer::Interface);
};

}  // namespace economy
