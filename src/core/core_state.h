#pragma once

#include <memory>
#include <string>
#include <vector>

#include "content/catalogue/level_configs_container.h"
#include "core/scene_books.h"
#include "engine/ref.h"
#include "engine/routine.h"
#include "frame/game_states.h"
#include "frame/saved.h"

namespace core {

class CoreEntryPoint;

/// A visit to the main board needs to be told nothing.
struct CoreStatePayload {};

/// The player is on the main board. Each visit chooses and loads the books of the board, connects what
/// happens on it to sounds, ads, offers and analytics, and leads on to the menu and into the books.
class CoreState : public frame::IState {
  public:
    const frame::SceneEnum* Scene() const override;
    void Enter() override;
    void Exit() override;

  private:
    void ChooseBooks();
    engine::Routine InitRoutine();
    void Initialize();
    void Connect(CoreEntryPoint& scene);

    void GoToMenu();
    void GoToStickerBook(const std::string& stickerBookId);
    void EnterStickerBook(const std::string& stickerBookId);
    void SendLevelStarts();

    bool IsFirstGameStart() const;
    bool IsActive() const;

    frame::SavedIntWrapper _isFirstGameStart{"IsFirstGameStart", 1};
    std::vector<std::string> _actualIds;
    std::vector<content::LevelInfoPtr> _activeInfos;
    std::string _deliveryId;  ///< Empty: none.
    engine::Ref<CoreEntryPoint> _entryPoint;
    engine::RoutineHandle _initRoutine;
    SceneBooks _books{[] { frame::GameStateMachine::Instance().Enter(frame::StateName::core); }};
};

}  // namespace core
