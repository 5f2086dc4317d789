#pragma once

#include "frame/game_states.h"

namespace menu {

/// The player is in the menu, which leads back to the board.
class MenuState : public frame::IState {
  public:
    const frame::SceneEnum* Scene() const override;
    void Enter() override;
    void Exit() override;
};

}  // namespace menu
