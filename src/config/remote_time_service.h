#pragma once

#include <optional>
#include <vector>

#include "config/remote_time_sources.h"
#include "frame/remote_time.h"
#include "platform/settings.h"

namespace config {

/// Asks one source of time after another until one answers. From then on the time follows the engine's own
/// clock, which the player cannot turn.
class RemoteTimeService : public frame::IRemoteTimeService {
  public:
    explicit RemoteTimeService(RemoteTimeHosts hosts = platform::Settings<RemoteTimeHosts>("TimeSources"));
    /// For a game that begins anew: the time goes on from what UtcAtStart gave.
    explicit RemoteTimeService(double utcAtStart);
    ~RemoteTimeService() override;

    bool IsLastTryUpdateTimeSuccess() const override { return _isLastTryUpdateTimeSuccess; }
    double UtcNow() const override;
    bool IsSaveDebugDeltaTime() const override;
    void SetSaveDebugDeltaTime(bool save) override;
    bool IsKelvoDeactivated() const override;
    void SetKelvoDeactivated(bool deactivated) override;
    void Initialize(std::function<void(const std::string&)> errorReturnedCallback) override;
    void TryUpdateTime(std::function<void(bool)> callback) override;
    void AddDebugDeltaTime(float seconds) override { SetDebugDeltaTime(_debugDeltaTime + seconds); }
    void ResetDebugDeltaTime() override { SetDebugDeltaTime(0); }
    bool TryHideTime() override;
    std::string ToString() const override;
    /// The network's time when the engine's clock began, also while it is hidden. None before an answer.
    std::optional<double> UtcAtStart() const;

  private:
    engine::Routine Update(std::function<void(bool)> callback);
    void Fail(const char* reason);
    void SetDebugDeltaTime(double seconds);

    RemoteTimeHosts _hosts;
    std::function<void(const std::string&)> _errorReturnedCallback;
    std::vector<RemoteTimeSource> _providers;
    std::vector<engine::RoutineHandle> _updates;
    const char* _fetchedProvider = "empty";
    double _lastFetchedUtcNow = 0, _lastRealtimeSinceStartup = 0, _debugDeltaTime = 0;
    bool _isLastTryUpdateTimeSuccess = false, _isLastFetchedUtcNowHidden = false;
};

}  // namespace config
