#pragma once

#include "config/remote_settings_service.h"
#include "content/packs/level_data_loader.h"
#include "engine/game_loop.h"
#include "platform/local_remote_settings.h"

/// The game's books and the settings that their loading asks for, without the rest of the game. Needs a
/// GameLoop.
struct ShippedBooks {
    ShippedBooks() {
        const auto configuration = engine::GameLoop::ContentFolder() / "config";
        frame::AllServices::Container().RegisterSingle<config::IRemoteSettingsService>(
            std::make_unique<config::RemoteSettingsService>(
                std::make_unique<platform::LocalRemoteSettings>(),
                config::ShippedDefaults(configuration / "settings")));
        catalogue.Initialize(frame::FromJson<content::LevelsConfiguration>(
            config::ShippedDefaults(configuration / "documents").Value("LevelsConfiguration")));
    }
    ~ShippedBooks() { frame::AllServices::Container().Clear(); }

    content::BundleLoader bundles;
    content::LevelConfigsContainer catalogue;
    content::LevelDataLoader levels{bundles, catalogue, {}};
};
