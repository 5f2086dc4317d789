#pragma once

#include <initializer_list>
#include <string>

#include "config/remote_settings_service.h"
#include "platform/local_remote_settings.h"

namespace test {

/// Registers the remote settings with the shipped values, some of them replaced by the JSON given here, for
/// as long as this object lives. Keep it the only one that registers services, or clear the container
/// yourself.
class Settings {
  public:
    explicit Settings(std::initializer_list<std::pair<const std::string, std::string>> values = {}) {
        config::ShippedDefaults defaults(STICKERLOOM_CONTENT "/config/settings");
        for (const auto& [key, value] : values) defaults.Set(key, {false, value});
        frame::AllServices::Container().RegisterSingle<config::IRemoteSettingsService>(
            std::make_unique<config::RemoteSettingsService>(std::make_unique<platform::LocalRemoteSettings>(),
                                                            std::move(defaults)));
    }
    Settings(const Settings&) = delete;
    ~Settings() { frame::AllServices::Container().Clear(); }
};

}  // namespace test
