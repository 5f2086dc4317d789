#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace platform {

/// The service that holds the game's remote values, with its companion for analytics. Answers come on the
/// main thread, at once or later; an empty error means success.
class IRemoteSettingsBackend {
  public:
    using Done = std::function<void(const std::string& error)>;
    static constexpr char Available[] = "Available";
    static constexpr char Success[] = "Success";

    virtual ~IRemoteSettingsBackend() = default;
    /// Calls back with a status, which is Available when the service can be used.
    virtual void CheckAndFixDependencies(std::function<void(const std::string& status)> done) = 0;
    virtual void SetDefaults(std::map<std::string, std::string> values) = 0;
    /// Fetches the values from the server. They count from the next Activate on.
    virtual void Fetch(Done done) = 0;
    virtual void Activate(Done done) = 0;
    /// Only the defaults count until another fetch. After the next start all is as before.
    virtual void LeaveOut() = 0;
    virtual std::string LastFetchStatus() const = 0;
    /// Empty for an unknown name.
    virtual std::string GetString(const std::string& name) const = 0;
    virtual double GetNumber(const std::string& name) const = 0;
    virtual void SetUserProperty(const std::string& name, const std::string& value) = 0;
};

}  // namespace platform
