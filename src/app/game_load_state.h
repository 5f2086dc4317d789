#pragma once

#include "engine/routine.h"
#include "frame/game_states.h"

namespace app {

/// Prepares everything that the game needs before the player sees a board, behind the loading screen.
class GameLoadState : public frame::IState {
  public:
    const frame::SceneEnum* Scene() const override;
    void Enter() override;
    void Exit() override;

  private:
    engine::Routine Load();
    engine::RoutineHandle _initializationRoutine;
};

}  // namespace app
