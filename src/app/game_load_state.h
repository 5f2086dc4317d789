#pragma once

#include <memory>

#include "app/remote_time_retry.h"
#include "engine/routine.h"
#include "frame/game_states.h"
#include "services/publisher/privacy_policy.h"

namespace content {
class MemoryFreeUpWrapper;
}

namespace app {

/// Prepares the game behind the loading screen: settings, trusted time, attribution, documents, the account's
/// copy of purchases, and then the services in a fixed order. The state is entered only once. To load again,
/// the game restarts, so that only stored values live on.
class GameLoadState : public frame::IState {
  public:
    GameLoadState();
    ~GameLoadState() override;
    const frame::SceneEnum* Scene() const override;
    void Enter() override;
    void Exit() override;

    /// Restarts the game after a long absence. Open windows don't come back. The stored leave time stays that
    /// at which the game went to the background, and the network's time goes on.
    static void ReloadGameAfterLongAFK();
    /// Deletes packs that the player no longer needs. Each load does this, too, once the player's level, the
    /// catalogue and the events are known.
    void FreeMemory();

  private:
    /// The progress of one load. Answers that come after a restart only change the old load's record, where
    /// they do no harm.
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
