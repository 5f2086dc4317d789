#pragma once

#include "engine/node.h"
#include "frame/game_states.h"

namespace app {

/// The first state, which hands over to loading at once.
class BootstrapState : public frame::IState {
  public:
    void Enter() override { frame::GameStateMachine::Instance().Enter(frame::StateName::gameload); }
    void Exit() override {}
};

/// Registers every service in its fixed order and then adds the game's states, which take their services from
/// the container. `host` runs the routines of services, `popUps` holds the pop-ups.
void BuildGame(engine::Component& host, engine::Node& popUps);

}  // namespace app
