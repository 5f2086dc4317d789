#include "app/bootstrap_state.h"

#include "app/game_load_state.h"
#include "config/remote_settings_service.h"
#include "core/core_state.h"
#include "engine/game_loop.h"
#include "frame/audio_service.h"
#include "frame/global_actions_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/rotate_phone_monitor.h"
#include "frame/vibration_service.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/widgets.h"

namespace app {

using namespace frame;

namespace {

std::vector<SceneInformation> Scenes() {
    using engine::LoadMode;
    return {{SceneEnum::GameLoadState, LoadMode::Single, "GameLoad"}, {SceneEnum::Core, LoadMode::Single, "Core"}};
}

void RegisterServices(engine::Component& host, engine::Node& popUps) {
    auto& services = AllServices::Container();
    services.RegisterSingle<IRotatePhoneMonitor>(std::make_unique<RotatePhoneMonitor>(host));
    services.RegisterSingle<IPopUpService>(std::make_unique<PopUpService>(PopUpServiceData{.Parent = popUps}));
    services.RegisterSingle<ISceneLoaderService>(std::make_unique<SceneLoader>(Scenes()));
    services.RegisterSingle<IVibrationService>(std::make_unique<VibrationService>());
    auto& audio = services.RegisterSingle<IAudioService>(std::make_unique<AudioService>(
        AudioServiceData::Default(), engine::GameLoop::ContentFolder() / "sounds", [] { return true; }));
    services.RegisterSingle<IGlobalActionsService>(std::make_unique<GlobalActionsService>());
    services.RegisterSingle<ui::IUniversalHintService>(std::make_unique<ui::UniversalHintService>());

    ui::ScaleButton::PlayClickSound = [&audio] { audio.PlaySound(KindOfSound::ButtonClick); };
}

void AddStates() {
    auto& machine = GameStateMachine::Instance();
    machine.Add(StateName::bootstrap, std::make_unique<BootstrapState>());
    machine.Add(StateName::gameload, std::make_unique<GameLoadState>());
    machine.Add(StateName::core, std::make_unique<core::CoreState>());
}

}  // namespace

void BuildGame(engine::Component& host, engine::Node& popUps) {
    RegisterServices(host, popUps);
    AddStates();
}

}  // namespace app
