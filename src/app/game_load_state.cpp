#include "app/game_load_state.h"

#include "frame/audio_service.h"
#include "frame/popups/pop_up_service.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/loading_pop_ups.h"

namespace app {

using namespace frame;

const SceneEnum* GameLoadState::Scene() const {
    static constexpr SceneEnum scene = SceneEnum::GameLoadState;
    return &scene;
}

void GameLoadState::Enter() {
    Service<IPopUpService>().ShowPopUp<ui::LoadingPopUp>().StartLoading();
    Service<ui::IUniversalHintService>().Initialize();
    _initializationRoutine = engine::RunGlobal(Load());
}

void GameLoadState::Exit() {
    _initializationRoutine.Stop();
    Service<IPopUpService>().GetPopUp<ui::LoadingPopUp>().StopLoading();
}

engine::Routine GameLoadState::Load() {
    auto& loading = Service<IPopUpService>().GetPopUp<ui::LoadingPopUp>();
    co_await engine::RealSeconds(1.5f);
    loading.CompleteLoading();
    co_await engine::RealSeconds(loading.CompletionDuration());
    loading.ShowCompleted();
    Service<IAudioService>().PlayMusic();
    GameStateMachine::Instance().Enter(StateName::core);
}

}  // namespace app
