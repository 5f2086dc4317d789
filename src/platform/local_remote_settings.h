#pragma once

#include <string>

#include "engine/routine.h"
#include "platform/remote_settings_backend.h"
#include "platform/server_file.h"
#include "platform/settings.h"

namespace platform {

/// Stands in for the remote settings on the desktop. Without a server there are only the defaults. With a
/// server every fetch reads its "settings.json", an object with a value for each name. The values activated
/// last are kept in the data folder and count at the next start, with or without a network.
class LocalRemoteSettings : public IRemoteSettingsBackend {
  public:
    enum class Failure { None, Error, NoAnswer };
    /// The member "RemoteSettings" of platform.json.
    struct Behaviour {
        Failure Fails = Failure::None;
        RECORD(Fails)
    };
    explicit LocalRemoteSettings(std::string server = ServerAddress(),
                                 Behaviour behaviour = Settings<Behaviour>("RemoteSettings"),
                                 std::filesystem::path memory = engine::GameLoop::DataFolder() /
                                                                "remote_settings.json");
    ~LocalRemoteSettings() override;

    void CheckAndFixDependencies(std::function<void(const std::string& status)> done) override;
    void SetDefaults(std::map<std::string, std::string> values) override;
    void Fetch(Done done) override;
    void Activate(Done done) override;
    void LeaveOut() override;
    std::string LastFetchStatus() const override { return _status; }
    std::string GetString(const std::string& name) const override;
    double GetNumber(const std::string& name) const override;
    void SetUserProperty(const std::string& name, const std::string& value) override;

  private:
    engine::Routine Download(Done done);
    std::string ReadValues(const std::string& text);
    void Remember() const;
    /// Plans the live events from the shipped calendar, for a game without a server that plans them.
    std::string PlanLiveEvents() const;

    std::string _server;
    std::filesystem::path _memory;
    Failure _failure;
    const char* _status = "Pending";
    std::map<std::string, std::string> _defaults, _fetched, _active;
    engine::RoutineHandle _download;
};

}  // namespace platform
