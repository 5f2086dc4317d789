#include "app/game_bootstrapper.h"

#include <clocale>
#include <cstdlib>

#include "app/bootstrap_state.h"
#include "app/careful_start.h"
#include "app/warmups.h"
#include "debug/debug_attribution_reset.h"
#include "engine/game_loop.h"
#include "engine/stage.h"
#include "frame/app_events.h"
#include "frame/constants.h"
#include "frame/game_states.h"
#include "frame/popups/match_calculator.h"
#include "frame/scene_opening.h"
#include "frame/time_calculates.h"
#include "platform/device.h"
#include "platform/settings.h"

namespace app {

using namespace engine;

namespace {

Routine LoadAfter(float seconds, std::string scene) {
    co_await Seconds(seconds);
    Stage::Load(scene);
}

/// From now on numbers are written and read in the same way for every language of the device.
void SetInvariantCulture() {
    const char* local = std::getenv("LANG");
    std::setlocale(LC_ALL, "C");
    log::Info("Global culture set to InvariantCulture. Local was: {}", local ? local : "");
}

/// The member "Debug" of platform.json.
struct DebugSettingsConfig {
    bool IsDebug = false;
    RECORD(IsDebug)
};

Ref<GameBootstrapper> instance;

}  // namespace

void GameEntryPoint::OnStart() {
    Run(LoadAfter(_secondsDelay, _nextSceneName));
}

GameBootstrapper* GameBootstrapper::Instance() {
    return instance.Get();
}

GameBootstrapper::GameBootstrapper(Node& button, Node& popUps) : _button(button), _popUps(popUps) {}

void GameBootstrapper::OnCreated() {
    SetInvariantCulture();
    frame::MatchCalculator::CalculateCanvasMatch();
}

void GameBootstrapper::OnStart() {
    instance = this;
    Keep(GameLoop::Paused().Subscribe([this](bool paused) { OnPauseCallback(paused); }));
    Keep(GameLoop::Quitting().Subscribe([this] { TrySaveExitTime(); }));
    platform::Device::ExcludeSystemGestures();
    debug::DebugAttributionReset::ApplyPendingReset();
    frame::Constants::IsDebug = platform::Settings<DebugSettingsConfig>("Debug").IsDebug;

    WarmupSystem()
        .RegisterWarmup([this] { WarmUpShaders(*_popUps); })
        .RegisterWarmup([this] { WarmUpCanvas(*_popUps); })
        .RegisterWarmup(WarmUpStringFormat)
        .RegisterWarmup(WarmUpVibration)
        .RegisterWarmup([this] { WarmUpPhysics(GetNode()); })
        .RegisterWarmup([this] { WarmUpFirstClick(*_button); })
        .WarmupAll();

    CarefulStart::Begin();
    Keep(frame::SceneFailed().Subscribe(CarefulStart::Fail));
    BuildGame(*this, *_popUps);
    _tickListeners = frame::AllServices::Container().Ticking();
    frame::GameStateMachine::Instance().Enter(frame::StateName::bootstrap);
    Stage::KeepForever(GetNode());
}

void GameBootstrapper::OnFrame() {
    for (auto* listener : _tickListeners) listener->Tick();
}

void GameBootstrapper::OnDestroyed() {
    TrySaveExitTime();
    frame::GameStateMachine::Instance().Clear();
    _tickListeners.clear();
    frame::AllServices::Container().Clear();
    CarefulStart::End();
}

void GameBootstrapper::OnPauseCallback(bool onPause) {
    if (!onPause) {
        frame::AppEvents::OnUnPause().Raise();
        return;
    }
    TrySaveExitTime();
    frame::AppEvents::OnPause().Raise();
    frame::AppEvents::OnLatePause().Raise();
}

void GameBootstrapper::TrySaveExitTime() {
    if (_isCanSaveExitTime) frame::TimeCalculates::SaveLeaveTime();
}

}  // namespace app
