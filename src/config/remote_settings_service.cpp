/*
 * Gives out tuned values from the platform's backend and fills gaps and failures from the shipped
 * documents. A request starts in Initialize or FetchRemoteConfig: BeginRequest ends the previous
 * one and gives out a number, and the backend's callbacks compare that number before they touch
 * anything. Complete just records the outcome; the routine Report waits for it, or for the
 * deadline, and then calls the caller back. Reading is independent of this: Cached keeps one
 * record per type, and Read falls back from remote to shipped to built-in values.
 */
#include "config/remote_settings_service.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "config/error_events.h"
#include "config/loading_time.h"
#include "config/shipped_only.h"
#include "engine/game_loop.h"
#include "engine/log.h"
#include "engine/nesting.h"
#include "engine/time.h"
#include "frame/new_names.h"
#include "platform/local_remote_settings.h"
#include "platform/reachability.h"

namespace config {

namespace {
constexpr float MaxSecondsForFetch = 15;
// Names of the two stages of a fetch. They go into the error texts, and through _fetchStage into
// the timeout message, which so tells where the fetch got stuck.
constexpr char Fetching[] = "FetchAsync", Activating[] = "ActivateAsync";

/// The remote record with the shipped values of all members that it leaves out: a server that sends one
/// changed number must not switch off half a feature with it.
std::string Complement(const std::string& remote, const std::string& shipped) {
    // A text that is nested too deep goes on unparsed, so that the reader decides about it.
    if (remote == shipped || engine::IsNestedTooDeep(remote)) return remote;
    // With false as the last argument a broken text gives a discarded value instead of an
    // exception. That value is no object, so the remote text is returned as it came and the reader
    // can reject it.
    const auto changes = frame::Json::parse(remote, nullptr, false);
    auto record = frame::Json::parse(shipped, nullptr, false);
    if (!changes.is_object() || !record.is_object()) return remote;
    // Merges the top level only: shipped {"a":1,"b":{"x":1,"y":2}} with remote {"b":{"x":5}}
    // becomes {"a":1,"b":{"x":5}}, and y is gone.
    record.update(changes);
    return record.dump();
}
}  // namespace

RemoteSettingsService::RemoteSettingsService()
    : RemoteSettingsService(std::make_unique<platform::LocalRemoteSettings>(),
                            ShippedDefaults(engine::GameLoop::ContentFolder() / "config" / "settings")) {}

RemoteSettingsService::RemoteSettingsService(std::unique_ptr<platform::IRemoteSettingsBackend> backend,
                                             ShippedDefaults defaults)
    : _remoteConfig(std::move(backend)), _defaults(std::move(defaults)) {}

RemoteSettingsService::~RemoteSettingsService() {
    // Report runs in the global loop and uses this object's members, so it must end before they
    // do.
    _routine.Stop();
}

// Stopping Report comes first, or it could hand the old outcome to the new callback. The first
// request gets number 1; Read takes 0 as a sign that nothing was requested yet.
int RemoteSettingsService::BeginRequest(Callback onComplete) {
    _routine.Stop();
    _onCompleteCallback = std::move(onComplete);
    _completeErrorReason.clear();
    _isInitialized = false;
    return ++_fetchRequestId;
}

void RemoteSettingsService::Initialize(Callback onComplete, std::function<void()> onDefaultsSet) {
    int request = BeginRequest(std::move(onComplete));
    // A timeout of 0 means no deadline: Report waits until the backend has answered.
    _routine = engine::RunGlobal(Report(0));
    _cachedConfigs.clear();
    _remoteConfig->CheckAndFixDependencies([this, request, onDefaultsSet](const std::string& status) {
        if (request != _fetchRequestId) return;
        if (status != platform::IRemoteSettingsBackend::Available)
            return Complete("Dependencies unavailable: " + status);
        std::map<std::string, std::string> values;
        for (const auto& [key, entry] : _defaults.Entries()) values[key] = entry.Value;
        // An exception from onDefaultsSet also counts as a failed request. That callback runs
        // before the completion callback, because Report waits for Complete.
        try {
            _remoteConfig->SetDefaults(std::move(values));
            if (UseShippedOnly) _remoteConfig->LeaveOut();
            if (onDefaultsSet) onDefaultsSet();
        } catch (const std::exception& error) {
            return Complete(std::string("InitializeTask Exception: ") + error.what());
        }
        engine::log::Info("Remote settings Default data set");
        Complete("");
    });
}

void RemoteSettingsService::FetchRemoteConfig(Callback onComplete) {
    int request = BeginRequest(std::move(onComplete));
    // Report starts before the early exits below, so that even an immediate result reaches the
    // caller through it.
    _routine = engine::RunGlobal(Report(LoadingTime::AtMost(MaxSecondsForFetch)));
    if (UseShippedOnly) return Complete("");
    if (!platform::IsNetworkEnabled()) return Complete("No internet connection");
    _fetchStage = Fetching;
    _remoteConfig->Fetch([this, request](const std::string& error) {
        if (request != _fetchRequestId) return;
        error.empty() ? Activate(request) : Complete(std::string(Fetching) + " exception: " + error);
    });
}

void RemoteSettingsService::Activate(int request) {
    _fetchStage = Activating;
    _remoteConfig->Activate([this, request](const std::string& error) {
        if (request != _fetchRequestId) return;
        std::string status = _remoteConfig->LastFetchStatus();
        if (!error.empty()) return Complete(std::string(Activating) + " exception: " + error);
        // Activation without an error is not enough: the fetch before it must have ended in
        // success too.
        if (status != platform::IRemoteSettingsBackend::Success)
            return Complete("LastFetchStatus: " + status);
        // Cleared on success alone, so after a failed fetch GetConfig still gives the same
        // records. Pointers that callers hold stay valid through their shared ownership.
        _cachedConfigs.clear();
        Complete("");
    });
}

// The first outcome of a request counts, later ones are dropped. _isInitialized is set for
// failures as well; the empty reason is what marks success.
void RemoteSettingsService::Complete(const std::string& errorReason) {
    if (_isInitialized) return;
    _isInitialized = true;
    _completeErrorReason = errorReason;
    if (errorReason.empty()) return engine::log::Info("Remote settings Initialize Success");
    std::string message = "Remote settings Initialize Failed: " + errorReason;
    engine::log::Error("{}", message);
    ForceSendErrorEvent(ErrorEventType::Error, message);
}

engine::Routine RemoteSettingsService::Report(double timeout) {
    double deadline = engine::Time::RealNow() + timeout;
    co_await engine::Until([this, timeout, deadline] {
        return _isInitialized || (timeout > 0 && engine::Time::RealNow() >= deadline);
    });
    if (!_isInitialized) {
        // If request 2 runs out of time, the number becomes 3, and the callbacks that captured 2
        // return at once.
        ++_fetchRequestId;  // answers that still arrive are ignored
        Complete(fmt::format("Remote Config fetch timeout after {:.3g}s ({})", timeout, _fetchStage));
    }
    // The callback may start the next request, and BeginRequest overwrites both members. So the
    // callback is moved out and the reason copied before the call.
    auto callback = std::exchange(_onCompleteCallback, {});
    std::string reason = _completeErrorReason;
    if (callback) callback(reason);
}

std::string RemoteSettingsService::GetString(const std::string& parameterName) const {
    return _defaults.IsAlwaysDefault(parameterName) ? _defaults.Value(parameterName)
                                                    : _remoteConfig->GetString(parameterName);
}

int RemoteSettingsService::GetInt(const std::string& parameterName) const {
    // Converting a double outside the range of int is undefined, hence the clamp first: 3000000000
    // gives 2147483647. Fractions are cut off, so 2.9 gives 2.
    return int(std::clamp(_remoteConfig->GetNumber(parameterName), -2147483648.0, 2147483647.0));
}

float RemoteSettingsService::GetFloat(const std::string& parameterName) const {
    return float(_remoteConfig->GetNumber(parameterName));
}

void RemoteSettingsService::SetCustomDefinitions(const std::string& name, const std::string& property) {
    _remoteConfig->SetUserProperty(name, property);
}

ConfigPointer RemoteSettingsService::Cached(const std::type_info& type, const std::string& key,
                                            ConfigReader read) {
    // The type alone is the key, which suffices because a type has a single ConfigKey. Fallback
    // records are kept too, so a broken remote text is reported once per filling of the cache and
    // not at each access.
    if (auto found = _cachedConfigs.find(type); found != _cachedConfigs.end()) return found->second;
    ConfigPointer record = Read(key, read);
    _cachedConfigs[type] = record;
    return record;
}

ConfigPointer RemoteSettingsService::Read(const std::string& key, ConfigReader read) const {
    const frame::NewNamesAllowed fromNewerVersions;
    const std::string& shipped = _defaults.Value(key);
    std::string text = GetString(key);
    // Before the first request, and for a record without a file, an empty text is no fault.
    if (text.empty() && (_fetchRequestId == 0 || !_defaults.Entries().contains(key))) text = shipped;
    // An empty text must not reach the reader here: it would answer with the record's own
    // defaults, and the shipped values would be passed over.
    if (ConfigPointer record = text.empty() ? nullptr : read(Complement(text, shipped))) return record;
    ForceSendErrorEvent(ErrorEventType::Error,
                        "Remote settings GetConfig failed for " + key + " (null), using default");
    if (ConfigPointer record = read(shipped)) return record;
    // Reached when even the shipped text can't be read. ReadRecord makes a default record from an
    // empty text, so the result is not null, and GetConfigs relies on that when it dereferences
    // it.
    return read("");
}

}  // namespace config
