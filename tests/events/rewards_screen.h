/*
 * Gives tests of event windows a screen with a working economy behind it. The constructor
 * registers the services in the shared container in the order in which they need each other, then
 * feeds currencies and energies their settings, prepares the rewards and their pop-up, and sets
 * the clock last. Tests move time with StartAt and read the outcome through iap, hub and Find. The
 * container owns the services, so both pointers hold just as long as it keeps them.
 */
#pragma once

#include "config/remote_settings.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "engine/preferences.h"
#include "engine/time.h"
#include "frame/audio_service.h"
#include "frame/constants.h"
#include "frame/global_actions_service.h"
#include "frame/remote_time.h"
#include "frame/time_utils.h"
#include "frame/vibration_service.h"
#include "platform/local_ads.h"
#include "platform/local_store.h"
#include "services/ads/ad_service.h"
#include "services/analytics/analytics_service.h"
#include "support/in_state.h"
#include "support/settings.h"
#include "ui/screen.h"

namespace events {

/// A phone with the whole economy and the reward pop-up, but without a board: what an event's windows need.
class RewardsScreen : public Screen {
  protected:
    explicit RewardsScreen(std::initializer_list<std::pair<const std::string, std::string>> values = {})
        : settings(values) {
        // Comes before the first service is built, so that none of them picks up values stored by
        // an earlier test.
        engine::Preferences::Close();
        auto& all = frame::AllServices::Container();
        auto& analytics = all.RegisterSingle<services::IAnalyticsService>(
            std::make_unique<services::AnalyticsService>(std::make_unique<platform::LocalAnalytics>()));
        auto& currencies = all.RegisterSingle<economy::IMultiCurrencyStorage>(
            std::make_unique<economy::MultiCurrencyStorage>(analytics));
        auto& energies = all.RegisterSingle<economy::IEnergyService>(
            std::make_unique<economy::EnergyService>(analytics, [](const std::string&) {}));
        iap = &all.RegisterSingle<economy::IIAPService>(std::make_unique<economy::IAPService>(
            currencies, energies, analytics, std::make_unique<platform::LocalStore>()));
        all.RegisterSingle<services::IAdService>(
            std::make_unique<services::AdService>(analytics, std::make_unique<platform::LocalAds>()));
        all.RegisterSingle<frame::IVibrationService>(std::make_unique<frame::VibrationService>());
        // There are no sounds or tracks in the data and the music switch answers false, so the
        // folder name doesn't matter.
        all.RegisterSingle<frame::IAudioService>(
            std::make_unique<frame::AudioService>(frame::AudioServiceData{}, "unused", [] { return false; }));
        hub = &all.RegisterSingle<frame::IGlobalActionsService>(
            std::make_unique<frame::GlobalActionsService>());
        // The settings are dereferenced at once, so both documents must be available by now.
        currencies.Initialize(*config::GetConfig<economy::CurrencyConfigData>());
        energies.Initialize(*config::GetConfig<economy::EnergyServiceConfig>());
        economy::SetUpRewards();
        popUps->GetPopUp<economy::CurrencyPopUp>().Initialize();
        StartAt({2025, 3, 6, 10});  // a Thursday
    }
    ~RewardsScreen() override {
        // This hook is static and outlives the fixture. Without the reset, a later test could be
        // handed a bar from a screen that is gone.
        frame::PopUpSurroundings::CurrencyBar = [] { return nullptr; };
    }

    /// Sets the clock as if the game were started at that moment.
    static void StartAt(const frame::TimeSave& time) {
        // The shift is the distance from the present reading, so the clock can be moved forwards
        // or back, and repeatedly.
        engine::Time::ShiftDeviceClock(int64_t(time.Date()) - engine::Time::DeviceClock());
        frame::TimeUtils::Reset();
        frame::TimeUtils::Now();
    }
    int Gems() { return iap->GetAmount(economy::IAPPayoutType::hard_curr); }
    /// The last visible node with this text.
    static engine::Node* Find(engine::Node& root, std::string_view text) {
        // Later matches overwrite earlier ones. The result is null if no active label has exactly
        // this text.
        std::vector<engine::Label*> labels;
        root.CollectInChildren(labels);
        engine::Node* found = nullptr;
        for (auto* label : labels)
            if (label->Text() == text && label->GetNode().IsActive()) found = &label->GetNode();
        return found;
    }

    // As a member it exists before the constructor's body runs, which asks for configurations.
    test::Settings settings;
    economy::IAPService* iap;
    frame::GlobalActionsService* hub;
    test::InState core{frame::StateName::core};
};

}  // namespace events
