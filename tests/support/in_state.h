#pragma once

#include "frame/game_states.h"

namespace test {

/// For tests without the whole game: while this object lives, the game counts as being in this state.
class InState {
  public:
    explicit InState(frame::StateName name) {
        auto& machine = frame::GameStateMachine::Instance();
        machine.Clear();
        machine.Add(name, std::make_unique<Empty>());
        machine.Enter(name);
    }
    ~InState() { frame::GameStateMachine::Instance().Clear(); }
    InState(const InState&) = delete;

  private:
    struct Empty : frame::IState {
        void Enter() override {}
        void Exit() override {}
    };
};

}  // namespace test
