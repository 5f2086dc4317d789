#pragma once

#include "frame/game_states.h"

namespace menu {

/// The player is in the menu, from where only the board is left to go to.
class MenuState : public frame::IState {
  public:
    const frame::SceneEnum* Scene() const override;
    void Enter() override;
    void Exit() override;
};

}  // namespace menu
