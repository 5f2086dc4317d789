#include "core/core_state.h"

#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "ui/loading_pop_ups.h"

namespace core {

const frame::SceneEnum* CoreState::Scene() const {
    static constexpr frame::SceneEnum scene = frame::SceneEnum::Core;
    return &scene;
}

void CoreState::Enter() {
    frame::Constants::CurrentGameState = frame::StateName::core;
    frame::Service<frame::IPopUpService>().GetPopUp<ui::LoadingPopUp>().HidePopUp();
}

}  // namespace core
