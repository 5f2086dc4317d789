#pragma once

#include "frame/game_states.h"

namespace core {

/// The merge board.
class CoreState : public frame::IState {
  public:
    const frame::SceneEnum* Scene() const override;
    void Enter() override;
    void Exit() override {}
};

}  // namespace core
