#include <cstdlib>

#include "config/remote_settings.h"
#include "config/shipped_defaults.h"
#include "content/packs/bundle_loader.h"
#include "debug/console.h"
#include "debug/debug_controls.h"
#include "debug/hidden_entry.h"
#include "debug/scene_search.h"
#include "engine/game_loop.h"
#include "engine/log.h"
#include "engine/system.h"
#include "frame/data_extensions.h"
#include "frame/leaderboard.h"
#include "frame/popups/pop_up_service.h"
#include "live/events_system.h"
#include "minigame/fruit_entry_point.h"
#include "minigame/fruit_event.h"
#include "minigame/leaderboard/leaderboard_view.h"
#include "platform/reachability.h"
#include "services/cloud/authenticator_service.h"
#include "services/cloud/remote_cloud_service.h"
#include "services/notifications/push_notifications_service.h"

namespace debug {

using frame::Service;

namespace {

const config::ShippedDefaults& ShippedSettings() {
    static const config::ShippedDefaults settings(engine::GameLoop::ContentFolder() / "config" / "settings");
    return settings;
}

std::vector<std::string> SettingNames(const DebugArguments&) {
    std::vector<std::string> names;
    for (const auto& [key, entry] : ShippedSettings().Entries())
        names.push_back(key + (entry.UseAlwaysDefault ? " [LOCAL]" : " [REMOTE]"));
    return names;
}

void DeleteDownloads() {
    std::error_code none;
    std::vector<std::string> packs;
    for (const auto& pack :
         std::filesystem::directory_iterator(engine::GameLoop::DataFolder() / "LevelBundles", none))
        packs.push_back(pack.path().filename().string());
    for (const auto& pack : packs) Service<content::IBundleLoader>().TryDeleteBundle(pack);
}

/// Logs a setting in pieces that are short enough for the device's log.
void LogSetting(const DebugArguments& chosen) {
    constexpr size_t Piece = 3500;
    const std::string key = chosen.Text().substr(0, chosen.Text().find(' '));
    const std::string text = Service<config::IRemoteSettingsService>().GetString(key);
    const size_t count = std::max<size_t>(1, (text.size() + Piece - 1) / Piece);
    const char* source = ShippedSettings().IsAlwaysDefault(key) ? "Local Default" : "Remote settings";
    for (size_t i = 0; i < count; ++i)
        engine::log::Error("Remote settings config '{}', source: {} [{}/{}]:\n{}", key, source, i + 1, count,
                           text.substr(i * Piece, Piece));
}

}  // namespace

DebugGroup FruitControls() {
    using minigame::FallStickerMergeEntryPoint;
    using minigame::LeaderboardView;
    return {"Fruit drop",
            {{"Enter the game",
              [](auto&) {
                  const auto events = live::Events().GetEvents<minigame::FallStickersEventWrapper>();
                  if (!events.empty()) events.front()->StartEvent();
              }},
             {"Lose this run",
              [](auto&) { WithFirst<FallStickerMergeEntryPoint>([](auto& scene) { scene.ForceLose(); }); }},
             {"The platform's leaderboard",
              [](auto&) { Service<frame::ILeaderboardService>().ShowLeaderboardInternalUI(); }},
             {"Simulated leaderboard",
              [](auto&) {
                  auto& service = Service<frame::ILeaderboardService>();
                  service.SetSimulated(!service.IsSimulated());
                  WithFirst<LeaderboardView>([](auto& view) { view.TryFetchData(); });
              }},
             {"Load the leaderboard",
              [](auto&) { WithFirst<LeaderboardView>([](auto& view) { view.TryFetchData(); }); }},
             {"Send a score",
              [](auto& to) {
                  const auto score = to.Number();
                  if (!score) return;
                  Service<frame::ILeaderboardService>().SendToLeaderboard(*score, {});
                  WithFirst<LeaderboardView>([&](auto& view) { view.UpdateScoreInternal(*score); });
              },
              {{"Score"}}}},
            {}};
}

DebugGroup NotificationControls() {
    auto notifications = []() -> services::IPushNotificationsService& {
        return Service<services::IPushNotificationsService>();
    };
    return {"Notifications",
            {{"Register all", [](auto&) { DebugLinks::RegisterPushNotifications(); }},
             {"Show one now", [=](auto&) { notifications().ShowFirstNow(); }},
             {"Clear all", [=](auto&) { notifications().ClearAllNotifications(); }},
             {"Ask for the permission",
              [=](auto&) {
                  notifications().RequestPermission([](bool isGranted) {
                      engine::log::Error("Permission: {}", isGranted ? "True" : "False");
                  });
              }},
             {"The system's settings",
              [](auto&) { engine::log::Info("This device has no settings page for the game"); }}},
            [=] { return notifications().ToString(); }};
}

DebugGroup SystemControls() {
    using platform::Reachability;
    return {
        "System",
        {{"Network",
          [](auto&) {
              platform::SetNetworkReachability(platform::IsNetworkEnabled()
                                                   ? Reachability::NotReachable
                                                   : Reachability::ReachableViaLocalNetwork);
          },
          {},
          [] { return platform::IsNetworkEnabled(); }},
         {"Console", [](auto&) { Console::Toggle(); }, {}, [] { return Console::IsShown(); }},
         {"Log settings", LogSetting, {{"Settings", SettingNames}}},
         {"Log the saved game",
          [](auto&) {
              if (!Console::IsShown()) Console::Toggle();
              const std::string texts = Service<services::IRemoteCloudService>().ToString();
              frame::LogLong(texts);
              engine::System::SetClipboard(texts);
          }},
         {"Sign in", [](auto&) { Service<services::IAuthenticatorService>().Authenticate(); }},
         {"Delete the account's copy", [](auto&) { Service<services::IRemoteCloudService>().ClearAll(); }},
         {"Load again as after a long absence", [](auto&) { DebugLinks::ReloadGame(); }},
         {"Delete downloads and restart",
          [](auto&) {
              DeleteDownloads();
              DebugLinks::RestartGame();
          }},
         {"Pattern lock", [](auto&) { Service<frame::IPopUpService>().ShowPopUp<DebugPopUp>(); }},
         {"Crash", [](auto&) { std::abort(); }}},
        {}};
}

}  // namespace debug
