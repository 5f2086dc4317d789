#pragma once

#include <functional>
#include <string>

#include "frame/all_services.h"

namespace frame {

/// Time from the network, which the player cannot turn. TimeUtils follows it whenever its last update
/// succeeded. Moments are seconds since 1970, UTC, with fraction.
class IRemoteTimeService : public IService {
  public:
    virtual bool IsLastTryUpdateTimeSuccess() const = 0;
    /// Valid only while the last update succeeded.
    virtual double UtcNow() const = 0;

    virtual bool IsSaveDebugDeltaTime() const = 0;
    virtual void SetSaveDebugDeltaTime(bool save) = 0;
    virtual bool IsKelvoDeactivated() const = 0;
    virtual void SetKelvoDeactivated(bool deactivated) = 0;

    /// Call it before the first update. The callback receives the error text of every source that fails.
    virtual void Initialize(std::function<void(const std::string&)> errorReturnedCallback) = 0;
    virtual void TryUpdateTime(std::function<void(bool)> callback) = 0;

    virtual void AddDebugDeltaTime(float seconds) = 0;
    virtual void ResetDebugDeltaTime() = 0;
    /// Ignores a time that came too late until the next Initialize; false when there is none.
    virtual bool TryHideTime() = 0;
    /// For the debug panel.
    virtual std::string ToString() const = 0;
};

/// Whether the network has confirmed the game's clock. The device's own may be wrong, so nothing that it says
/// is final. Where no such service was registered, there is only one clock.
inline bool IsTimeTrusted() {
    const auto* remote = AllServices::Container().Single<IRemoteTimeService>();
    return !remote || remote->IsLastTryUpdateTimeSuccess();
}

}  // namespace frame
