#pragma once

#include <functional>

#include "core/tutorials/maskable_tutor.h"
#include "frame/saved.h"

namespace live {
class BattlePassView;
}

namespace core {

/// Teaches the pass of an event. A lesson first shows how to open it, where to collect a reward and where the
/// ticket is. Later a finger points now and then at a reward, until the player has reached level 5 or bought
/// a pass. The lesson comes once for all events, even when the player cuts it short.
class BattlePassTutor : public engine::Component {
  public:
    /// Makes the lesson in the window's scene.
    static BattlePassTutor& Create(engine::Node& scene, live::BattlePassView& window,
                                   engine::Node& openButton);
    /// Call it when the scene is ready, and again whenever there may be something new to collect.
    void Initialize();

    static bool IsTutorEnd() { return _tutorEnd == 1; }
    static bool IsSoftTutorEnd() { return _softTutorEnd == 1; }

  private:
    void StartHardTutorial();
    engine::Routine HardTutorial();
    engine::Routine SoftTutorial();
    /// Locks the whole screen for a moment, then all but the target, with a finger on it.
    engine::Routine Guide(engine::Ref<engine::Node> target, engine::Vec2 finger);
    bool IsSoftTutorAvailable() const;
    bool IsCanStartSoftTutor() const;

    static inline const frame::SavedIntWrapper _tutorEnd{"battle_pass_tutor_end"},
        _softTutorEnd{"battle_pass_soft_tutor_end"};
    static inline const frame::SavedBoolWrapper _isHardTutorStarted{"battle_pass_hard_tutor_started"};
    engine::Ref<MaskableTutor> _tutor;
    engine::Ref<live::BattlePassView> _window;
    engine::Ref<engine::Node> _openButton;
    engine::RoutineHandle _hardTutorsTurn, _softTutor;
    /// The player's steps so far in this scene.
    int _collected = 0, _buyClicks = 0;
};

}  // namespace core
