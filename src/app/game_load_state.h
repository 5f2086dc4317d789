#pragma once

#include <memory>

#include "app/remote_time_retry.h"
#include "engine/routine.h"
#include "frame/game_states.h"

namespace content {
class MemoryFreeUpWrapper;
}
#include "services/publisher/privacy_policy.h"

namespace app {

/// Prepares everything that the game needs before the player sees a board, behind the loading screen:
/// settings, trusted time, attribution, documents, the account's copy of purchases, and then the services in
/// a fixed order. Entered once: whatever loads the game again restarts it, so that only what is stored lives
/// on.
class GameLoadState : public frame::IState {
  public:
    GameLoadState();
    ~GameLoadState() override;
    const frame::SceneEnum* Scene() const override;
    void Enter() override;
    void Exit() override;

    /// Nothing that was open comes back, and the player left when the game went to the background, not now.
    static void ReloadGameAfterLongAFK();
    /// Deletes what the player's progress no longer needs; each load does it as well.
    void FreeMemory();

  private:
    /// What loading has got so far. Answers that come after the game was restarted end up in its own record,
    /// where they harm nobody.
    struct Progress {
        bool remoteSettingsFetchComplete = false, attributionFetched = false, remoteTimeFetched = false,
             remoteDataFetched = false;
        bool IsComplete() const {
            return remoteSettingsFetchComplete && attributionFetched && remoteTimeFetched &&
                   remoteDataFetched;
        }
    };
    using ProgressPtr = std::shared_ptr<Progress>;

    engine::Routine Load(ProgressPtr progress);
    engine::Routine InitializeRemoteSettings(ProgressPtr progress);
    engine::Routine DownloadRemoteConfigs(ProgressPtr progress);
    void InitializeRemoteTimeService(ProgressPtr progress);
    void InitializeRemoteStorage(ProgressPtr progress);
    void InitializeMemoryFreeUpConfigs();
    /// False when the player must get a connection first.
    bool InitializeServices();
    void StartOneTimeInitializeStage();
    void InitializePushNotifications();
    void TryReloadGameAfterLongAFK();

    double _loadingStartedAt = 0;
    engine::RoutineHandle _initializationRoutine, _documents;
    std::unique_ptr<content::MemoryFreeUpWrapper> _memoryFreeUp;
    std::unique_ptr<RetryFetchRemoteTimeWrapper> _retryFetchRemoteTime;
    services::PrivacyPolicyUpdateManager _privacyPolicy;
    std::vector<engine::Connection> _pauseEvents;
    engine::Connection _firstScene;
};

}  // namespace app
