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

/// The publisher's core package, which starts by itself with the game and knows who the player is. It calls
/// back on the main thread, at once or later; an empty answer means that the service has failed. A callback
/// may also never come, so callers need a deadline of their own.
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

    /// The version of each package by its name, for support.
    using Versions = std::map<std::string, std::string>;
    virtual Versions GetVeskPackages() const { return {}; }
    /// The packages of other makers that the publisher's packages use; none on the desktop.
    virtual Versions InstalledSdks() const { return {}; }
};

/// The package in use: a local one, made at the first call, until another is set. Setting null brings a new
/// local one.
IVeskCore& VeskCore();
void SetVeskCore(std::unique_ptr<IVeskCore> core);

}  // namespace platform
