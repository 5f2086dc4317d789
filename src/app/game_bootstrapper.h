#pragma once

#include "engine/node.h"
#include "frame/all_services.h"

namespace app {

/// The only object of the first scene: waits a moment and loads the start scene.
class GameEntryPoint : public engine::Component {
  protected:
    void OnStart() override;

  private:
    float _secondsDelay = 1;
    std::string _nextSceneName = "Loading";
};

/// Starts the game and lives as long as the process: fixes the process-wide settings, warms the engine up,
/// builds the services and states, ticks the services every frame, and turns the window's pause and end into
/// the game's own events and the saving of the leave time.
class GameBootstrapper : public engine::Component {
  public:
    static GameBootstrapper* Instance();
    /// `button` is clicked once by the warm-up; `popUps` holds every pop-up.
    GameBootstrapper(engine::Node& button, engine::Node& popUps);

    /// From now on the time is stored when the player leaves the game. Called when the sign-in has finished,
    /// at the latest when the game is loaded.
    void SetCanSaveExitTime() { _isCanSaveExitTime = true; }
    /// Keeps the stored time although the game ends.
    void KeepExitTime() { _isCanSaveExitTime = false; }

  protected:
    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDestroyed() override;

  private:
    void OnPauseCallback(bool onPause);
    void TrySaveExitTime();

    engine::Ref<engine::Node> _button, _popUps;
    std::vector<frame::ITick*> _tickListeners;
    bool _isCanSaveExitTime = false;
};

}  // namespace app
