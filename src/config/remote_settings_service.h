/*
 * Declares the settings service that joins a platform backend, which it owns, with the shipped
 * values. One request is under way at a time; its routine, callback, number and outcome live in
 * the members below, and a new request overwrites them. Records are cached by type apart from
 * that.
 */
#pragma once

#include <typeindex>
#include <unordered_map>

#include "config/remote_settings.h"
#include "config/shipped_defaults.h"
#include "engine/routine.h"
#include "platform/remote_settings_backend.h"

namespace config {

class RemoteSettingsService : public IRemoteSettingsService {
  public:
    /// Uses the game's own values and this device's service.
    RemoteSettingsService();
    RemoteSettingsService(std::unique_ptr<platform::IRemoteSettingsBackend> backend,
                          ShippedDefaults defaults);
    ~RemoteSettingsService() override;

    // False while a request runs and after a failed one, although values can be read all the time.
    bool IsInitializedStatus() const override { return _isInitialized && _completeErrorReason.empty(); }
    void Initialize(Callback onComplete, std::function<void()> onDefaultsSet) override;
    void FetchRemoteConfig(Callback onComplete) override;
    std::string GetString(const std::string& parameterName) const override;
    int GetInt(const std::string& parameterName) const override;
    float GetFloat(const std::string& parameterName) const override;
    void SetCustomDefinitions(const std::string& name, const std::string& property) override;

  protected:
    ConfigPointer Cached(const std::type_info& type, const std::string& key, ConfigReader read) override;
    ConfigPointer Read(const std::string& key, ConfigReader read) const override;

  private:
    /// Returns the request's number, by which late answers are recognised.
    int BeginRequest(Callback onComplete);
    void Activate(int request);
    void Complete(const std::string& errorReason);
    engine::Routine Report(double timeout);

    std::unique_ptr<platform::IRemoteSettingsBackend> _remoteConfig;
    ShippedDefaults _defaults;
    // Emptied by Initialize and by a successful fetch.
    std::unordered_map<std::type_index, ConfigPointer> _cachedConfigs;
    engine::RoutineHandle _routine;
    Callback _onCompleteCallback;
    std::string _completeErrorReason;
    const char* _fetchStage = "";
    // Raised by each new request and by a timeout; 0 until the first request.
    int _fetchRequestId = 0;
    // The present request has ended, whether well or badly.
    bool _isInitialized = false;
};

}  // namespace config
