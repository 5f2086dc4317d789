#pragma once

#include <functional>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>

#include "engine/stage.h"
#include "frame/all_services.h"

namespace frame {

/// The numbers are stored and go into analytics.
enum class SceneEnum {
    Loading = 0,
    Menu = 1,
    Level = 2,
    StickerBook = 3,
    Meta = 4,
    Core = 5,
    BigStickerBookEvent = 6,
    StoryLineEvent = 7,
    FallStickerMerge = 8,
    GameLoadState = 9
};
enum class StateName {
    bootstrap = 0,
    gameload = 1,
    core = 2,
    menu = 3,
    stickerbook = 4,
    bigstickerbook = 5,
    bigstickerbookspecial = 6,
    fallStickerMerge = 7,
    storyline = 8,
    storylinespecial = 9
};
/// The name as analytics and conditions know it.
std::string ToText(StateName name);

class IBaseState {
  public:
    virtual ~IBaseState() = default;
    virtual void Exit() = 0;
    /// The scene to load before the state is entered; none for a state without one.
    virtual const SceneEnum* Scene() const { return nullptr; }
};

class IState : public IBaseState {
  public:
    virtual void Enter() = 0;
};

template <class TPayload>
class IPayLoadedState : public IBaseState {
  public:
    virtual void Enter(TPayload payload) = 0;
};

/// Loads the game's scenes. At most one load is pending: a later request replaces it and its callback.
class ISceneLoaderService : public IService {
  public:
    virtual void LoadScene(SceneEnum scene, std::function<void()> loaded) = 0;
};

/// The game is in exactly one state. Entering another exits the present one at once; a state with a scene is
/// entered when that scene has loaded, and is not exited when another is wanted before. Entering the present
/// state again exits it and enters it anew.
class GameStateMachine {
  public:
    static GameStateMachine& Instance();

    void Add(StateName name, std::unique_ptr<IBaseState> state);
    void Enter(StateName name);
    template <class TPayload>
    void Enter(StateName name, TPayload payload) {
        auto* state = dynamic_cast<IPayLoadedState<TPayload>*>(&GetState(name));
        if (!state) throw std::logic_error(ToText(name) + " does not take this payload");
        Change(name, [state, payload = std::move(payload)] { state->Enter(payload); });
    }
    IBaseState& GetState(StateName name) const;
    bool Has(StateName name) const { return _states.count(name) > 0; }
    IBaseState* ActiveState() const { return _active; }
    /// The state entered last; loading the game is part of its start and doesn't count. While the next
    /// state's scene is loading, this is still the old one.
    StateName Entered() const { return _entered; }
    void Clear();

  private:
    void Change(StateName name, std::function<void()> enterState);
    std::map<StateName, std::unique_ptr<IBaseState>> _states;
    IBaseState* _active = nullptr;
    bool _isActiveEntered = false;
    StateName _entered = StateName::bootstrap;
};

struct SceneInformation {
    SceneEnum sceneEnum;
    engine::LoadMode mode;
    std::string sceneName;
};

class SceneLoader : public ISceneLoaderService {
  public:
    explicit SceneLoader(std::vector<SceneInformation> scenes);
    void LoadScene(SceneEnum scene, std::function<void()> loaded) override;

  private:
    void SceneLoaded(const std::string& name, engine::LoadMode mode);
    std::vector<SceneInformation> _scenes;
    const SceneInformation* _pending = nullptr;
    std::function<void()> _loaded;
    engine::Connection _connection;
};

}  // namespace frame
