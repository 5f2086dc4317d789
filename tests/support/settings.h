#pragma once

#include <initializer_list>
#include <string>
#include <utility>

#include "config/remote_config_service.h"
#include "config/remote_settings_service.h"
#include "engine/game_loop.h"
#include "platform/local_remote_settings.h"

namespace test {

/// Registers the remote settings and the configuration documents with the shipped values, some of them
/// replaced by the JSON given here, for as long as this object lives. Keep it the only one that registers
/// services, or clear the container yourself.
class Settings {
  public:
    explicit Settings(std::initializer_list<std::pair<const std::string, std::string>> values = {}) {
        config::ShippedDefaults settings(engine::GameLoop::ContentFolder() / "config/settings");
        config::ShippedDefaults documents(engine::GameLoop::ContentFolder() / "config/documents");
        for (const auto& [key, value] : values) {
            settings.Set(key, {false, value});
            documents.Set(key, {true, value});
        }
        documents.SetToAll(true);

        auto& container = frame::AllServices::Container();
        auto& remote = container.RegisterSingle<config::IRemoteSettingsService>(
            std::make_unique<config::RemoteSettingsService>(
                std::make_unique<platform::LocalRemoteSettings>(""), std::move(settings)));
        container.RegisterSingle<config::IRemoteConfigService>(
            std::make_unique<config::RemoteConfigService>(std::move(documents), "unused"));
        auto manifests = remote.GetConfigs<config::RemoteConfigManifest>(config::RemoteConfigManifests);
        engine::RunGlobal(frame::Service<config::IRemoteConfigService>().DownloadConfigs(manifests, {}));
    }
    Settings(const Settings&) = delete;
    ~Settings() { frame::AllServices::Container().Clear(); }
};

}  // namespace test
