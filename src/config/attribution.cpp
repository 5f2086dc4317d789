#include "config/attribution.h"

#include <memory>
#include <optional>

#include "config/error_events.h"
#include "config/general_params.h"
#include "config/loading_time.h"
#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "engine/log.h"
#include "engine/routine.h"
#include "engine/time.h"
#include "platform/reachability.h"
#include "platform/vesk_core.h"

namespace config {

namespace {

const frame::SavedStringWrapper campaign(AttributeNames::Campaign), network(AttributeNames::Network),
    country(AttributeNames::Country);

/// The publisher's answers so far.
template <class T>
struct Lookup {
    bool isDone = false;
    std::optional<T> value;

    static auto Into(std::shared_ptr<Lookup> lookup) {
        return [lookup](const std::optional<T>& value) {
            lookup->value = value;
            lookup->isDone = true;
        };
    }
    static auto IsDoneOr(std::shared_ptr<Lookup> lookup, double deadline) {
        return engine::Until(
            [lookup, deadline] { return lookup->isDone || engine::Time::RealNow() >= deadline; });
    }
    /// For a lookup without a value.
    const char* Failure() const {
        return isDone ? "Fetch failed: the publisher did not answer"
                      : "Fetch failed: TimeoutException: Publisher attribute fetch timeout";
    }
};

void Finish(const std::string& outcome, const std::function<void()>& callback) {
    std::string message = "LOG AttributionFetcher: " + outcome;
    engine::log::Info("{}", message);
    ForceSendErrorEvent(ErrorEventType::Info, message);
    if (callback) callback();
}

engine::Routine Ask(float timeoutSeconds, std::function<void()> callback) {
    const double deadline = engine::Time::RealNow() + timeoutSeconds;
    using Install = Lookup<platform::InstallAttributionInfo>;
    auto install = std::make_shared<Install>();
    platform::VeskCore().GetAttributionInfo(Install::Into(install));
    co_await Install::IsDoneOr(install, deadline);
    if (!install->value) {
        Finish(install->Failure(), callback);
        co_return;
    }
    const auto from = install->value->AttributionInfo;
    bool isKnown = !from.Campaign.empty() || !from.Network.empty();
    if (isKnown) {
        campaign = from.Campaign;
        network = from.Network;
    }

    using Place = Lookup<platform::LocationInfo>;
    auto place = std::make_shared<Place>();
    platform::VeskCore().GetLocationInfo(true, Place::Into(place));
    co_await Place::IsDoneOr(place, deadline);
    if (!place->value) {
        Finish(place->Failure(), callback);
        co_return;
    }
    if (!place->value->countryCode.empty()) country = place->value->countryCode;
    Finish(isKnown ? "Fetch succeeded: campaign='" + from.Campaign + "', network='" + from.Network + "'"
                   : "Fetch failed: Publisher returned empty campaign and network",
           callback);
}

}  // namespace

void AttributionOverrideRepository::Set(const std::string& newCampaign, const std::string& newNetwork) const {
    _campaign = newCampaign;
    _network = newNetwork;
    _isEnabled = true;
}

bool AttributionOverrideRepository::TryApply() const {
    if (!_isEnabled) return false;
    campaign = _campaign.Value();
    network = _network.Value();
    return true;
}

void AttributionOverrideRepository::Clear() const {
    for (const auto* text : {&_campaign, &_network, &campaign, &network}) text->Delete();
    _isEnabled.Delete();
}

void AttributionFetcher::Fetch(std::function<void()> callback) {
    auto params = GetConfig<GeneralParams>();
    if (!params->IsAttributionFetchEnabled)
        Finish("Fetch skipped: disabled by config", callback);
    else if (AttributionOverrideRepository().TryApply())
        Finish("Fetch skipped: attribution override applied", callback);
    else if (!platform::IsNetworkEnabled())
        Finish("Fetch failed: network unavailable", callback);
    else
        engine::RunGlobal(
            Ask(LoadingTime::AtMost(params->FetchAttributionTimeoutSeconds), std::move(callback)));
}

}  // namespace config
