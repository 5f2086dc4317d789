/*
 * Keeps the game's states by name and moves between them, loading a state's scene first where it
 * has one. Enter checks that the state fits the call, and Change exits the active state and packs
 * the entry into a callback. SceneLoader holds that callback until the stage reports the requested
 * scene as loaded, then runs it. A state without a scene is entered within the call itself.
 */
#include "frame/game_states.h"

#include <algorithm>

#include "engine/enum_values.h"
#include "frame/scene_opening.h"

namespace frame {

std::string ToText(StateName name) {
    return engine::ToText(name);
}

GameStateMachine& GameStateMachine::Instance() {
    static GameStateMachine machine;
    return machine;
}

void GameStateMachine::Add(StateName name, std::unique_ptr<IBaseState> state) {
    if (!_states.emplace(name, std::move(state)).second)
        throw std::logic_error("the state is there already: " + ToText(name));
}

IBaseState& GameStateMachine::GetState(StateName name) const {
    auto found = _states.find(name);
    if (found == _states.end()) throw std::logic_error("no such state: " + ToText(name));
    return *found->second;
}

void GameStateMachine::Enter(StateName name) {
    // The kind of state is checked before Change, so a wrong call throws while the present state
    // is still active and not exited.
    auto* state = dynamic_cast<IState*>(&GetState(name));
    if (!state) throw std::logic_error(ToText(name) + " needs a payload");
    Change(name, [state] { state->Enter(); });
}

void GameStateMachine::Change(StateName name, std::function<void()> enterState) {
    // The flag is cleared before Exit runs, so each entry gets at most one Exit, even if Exit
    // itself asks for another state. A state still waiting for its scene has the flag unset and is
    // skipped.
    if (std::exchange(_isActiveEntered, false)) _active->Exit();
    IBaseState& next = GetState(name);
    _active = &next;
    auto enter = [this, name, enterState = std::move(enterState)] {
        // This comes before enterState, so that a state which enters another one from its own
        // Enter is still exited.
        _isActiveEntered = true;
        if (name != StateName::gameload) _entered = name;
        enterState();
    };
    if (next.Scene())
        Service<ISceneLoaderService>().LoadScene(*next.Scene(), std::move(enter));
    else
        enter();
}

void GameStateMachine::Clear() {
    _active = nullptr;
    _isActiveEntered = false;
    _entered = StateName::bootstrap;
    _states.clear();
}

SceneLoader::SceneLoader(std::vector<SceneInformation> scenes) : _scenes(std::move(scenes)) {
    _connection = engine::Stage::Loaded().Subscribe(
        [this](const std::string& name, engine::LoadMode mode) { SceneLoaded(name, mode); });
}

void SceneLoader::LoadScene(SceneEnum scene, std::function<void()> loaded) {
    auto found = std::find_if(_scenes.begin(), _scenes.end(),
                              [scene](const auto& information) { return information.sceneEnum == scene; });
    if (found == _scenes.end()) throw std::logic_error("the scene is not configured");
    // The pointer stays valid because _scenes does not change after construction. It is set before
    // the load starts, since SceneLoaded ignores events while nothing is pending.
    _pending = &*found;
    _loaded = std::move(loaded);
    engine::Stage::Load(found->sceneName, found->mode);
}

void SceneLoader::SceneLoaded(const std::string& name, engine::LoadMode mode) {
    // Ignore other loads: additive ones, and a scene that asked for itself while it was built.
    if (!_pending || _pending->sceneName != name || _pending->mode != mode) return;
    if (engine::Stage::IsRequested(name)) return;
    // Both members are emptied before the callback runs, because entering the state may request
    // another scene, and clearing them afterwards would lose that request.
    _pending = nullptr;
    auto loaded = std::exchange(_loaded, nullptr);
    if (!loaded) return;
    try {
        loaded();
    } catch (const std::exception& error) {
        engine::log::Error("The scene {} can't be entered: {}", name, error.what());
        SceneFailed().Raise(error.what());
    }
}

}  // namespace frame
