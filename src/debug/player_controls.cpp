#include <fmt/format.h>

#include "config/attribution.h"
#include "config/condition.h"
#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "config/segmentation.h"
#include "config/tester_config.h"
#include "debug/attribute_checker.h"
#include "debug/debug_attribution_reset.h"
#include "debug/debug_controls.h"
#include "engine/time.h"
#include "frame/remote_time.h"
#include "frame/saved.h"
#include "platform/consent.h"
#include "platform/vesk_core.h"
#include "profile/player_info_repository.h"
#include "services/ads/ads_constants.h"
#include "services/cloud/authenticator_service.h"
#include "services/cloud/remote_cloud_service.h"
#include "ui/hints/universal_hint_service.h"

namespace debug {

using frame::Service;

namespace {

std::string Stored(const char* name) {
    return frame::SavedStringWrapper(name);
}

const char* Text(bool value) {
    return value ? "True" : "False";
}

std::string AttributionStatus() {
    const std::string group = config::GetSegmentationSubGroup();
    return "Campaign: " + Stored(config::AttributeNames::Campaign) +
           "\nNetwork: " + Stored(config::AttributeNames::Network) +
           "\nGroup: " + (group.empty() ? "default" : group) +
           "\nQA attribution: " + (config::AttributionOverrideRepository().IsEnabled() ? "ON" : "OFF") +
           " (restart required)";
}

std::string PlayerStatus() {
    auto& settings = Service<config::IRemoteSettingsService>();
    return AttributionStatus() +
           fmt::format(
               "\n\nIsVeskInitialized: {}\n IsAuthenticated: {}\n IsRemoteStorageActive: {}\n IsNoAds: {}\n"
               " IsCMP: {}\n",
               Text(platform::VeskCore().IsInitialized()),
               Text(Service<services::IAuthenticatorService>().IsAuthenticated()),
               Text(Service<services::IRemoteCloudService>().IsInitialized()),
               Text(services::AdsConstants::HasNoAds()), Text(platform::Consent::IsDemanded())) +
           "cohort: " + settings.GetString(config::ExperimentCohortKey) +
           "\nname: " + settings.GetString(config::ExperimentNameKey) + "\n\n" +
           config::GameAttributeValues::GetString();
}

/// The tester's own text if there is one, else the stored one.
std::function<std::string()> Start(const char* name,
                                   std::string (config::AttributionOverrideRepository::*own)() const) {
    return [=] {
        const config::AttributionOverrideRepository repository;
        return repository.IsEnabled() ? (repository.*own)() : Stored(name);
    };
}

}  // namespace

DebugGroup PlayerControls() {
    using Repository = config::AttributionOverrideRepository;
    const std::vector<DebugInput> attribution{
        {"Campaign", {}, Start(config::AttributeNames::Campaign, &Repository::Campaign)},
        {"Network", {}, Start(config::AttributeNames::Network, &Repository::Network)}};
    // Each time the panel opens, it begins with the value from the settings.
    const auto isTester = std::make_shared<bool>(config::GetConfig<config::IsTesterConfig>()->IsTester);
    return {
        "Player",
        {{"Apply attribution", [](auto& to) { Repository().Set(to.Text(0), to.Text(1)); }, attribution},
         {"Clean launch", [](auto& to) { DebugAttributionReset::RequestCleanLaunch(to.Text(0), to.Text(1)); },
          attribution},
         {"Clear attribution", [](auto&) { Repository().Clear(); }},
         {"Clear the profile", [](auto&) { profile::PlayerInfoRepository().Clear(); }},
         {"Check condition",
          [](auto& with) {
              const bool holds = AttributeChecker(with.Text()).CheckAttribute();
              if (auto* hints = ui::UniversalHints()) hints->ShowBigHint(with.Text() + " " + Text(holds));
          },
          {{"level >= 2"}}},
         {"Is tester",
          [isTester](auto&) {
              *isTester = !*isTester;
              Service<config::IRemoteSettingsService>().SetCustomDefinitions("is_tester", Text(*isTester));
          },
          {},
          [isTester] { return *isTester; }}},
        PlayerStatus};
}

DebugGroup TimeControls() {
    auto time = []() -> frame::IRemoteTimeService& { return Service<frame::IRemoteTimeService>(); };
    auto add = [time](int seconds) {
        return [=](const DebugArguments&) { time().AddDebugDeltaTime(float(seconds)); };
    };
    return {"Time",
            {{"Add seconds",
              [time](auto& to) {
                  if (auto seconds = to.Number()) time().AddDebugDeltaTime(float(*seconds));
              },
              {{"Seconds"}}},
             {"One hour on", add(3600)},
             {"One day on", add(engine::Time::SecondsInDay)},
             {"One day back", add(-engine::Time::SecondsInDay)},
             {"Back to the true time", [time](auto&) { time().ResetDebugDeltaTime(); }},
             {"Keep after a restart",
              [time](auto&) { time().SetSaveDebugDeltaTime(!time().IsSaveDebugDeltaTime()); },
              {},
              [time] { return time().IsSaveDebugDeltaTime(); }},
             {"Publisher's time fails",
              [time](auto&) { time().SetKelvoDeactivated(!time().IsKelvoDeactivated()); },
              {},
              [time] { return time().IsKelvoDeactivated(); }}},
            [time] { return time().ToString(); }};
}

}  // namespace debug
