#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/fields.h"
#include "engine/signal.h"

namespace platform {

struct LocationInfo {
    std::string countryName, countryCode, regionName, regionCode;
    RECORD(countryName, countryCode, regionName, regionCode)
};

/// Which advertisement brought the player.
struct InstallAttributionInfo {
    struct Attribution {
        std::string Campaign, Network;
        RECORD(Campaign, Network)
    };
    std::string AdId;
    Attribution AttributionInfo;
    RECORD(AdId, AttributionInfo)
};

/// The publisher's core package: it starts by itself with the game and knows who the player is. Questions are
/// answered on the main thread, at once or later; none means that the service failed. An answer may also
/// never come: callers keep their own deadline.
class IVeskCore {
  public:
    template <class T>
    using Answer = std::function<void(const std::optional<T>& value)>;

    virtual ~IVeskCore() = default;
    virtual bool IsInitialized() const = 0;
    engine::Signal<> OnInitialized;

    /// A value of the global configuration; "serverTime" is the Unix time in milliseconds.
    virtual void GetInfo(const std::string& name, Answer<std::string> answer) = 0;
    /// A remote setting as JSON text.
    virtual void GetSetting(const std::string& key, Answer<std::string> answer) = 0;
    virtual void GetAttributionInfo(Answer<InstallAttributionInfo> answer) = 0;
    virtual void GetLocationInfo(bool useCachedResults, Answer<LocationInfo> answer) = 0;
    virtual void GetPersistentId(Answer<std::string> answer) = 0;
    virtual void IsPayer(Answer<bool> answer) = 0;

    /// By name; for support.
    using Versions = std::map<std::string, std::string>;
    virtual Versions GetVeskPackages() const { return {}; }
    /// The kits of other makers that the packages work with; none on the desktop.
    virtual Versions InstalledSdks() const { return {}; }
};

/// The package in use: the local one, made at the first call, until another is set. None brings a new local
/// one.
IVeskCore& VeskCore();
void SetVeskCore(std::unique_ptr<IVeskCore> core);

}  // namespace platform
