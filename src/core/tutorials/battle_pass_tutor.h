#pragma once

#include <functional>

#include "core/tutorials/maskable_tutor.h"
#include "frame/saved.h"

namespace live {
class BattlePassView;
}

namespace core {

/// Teaches the pass of an event: once, step by step, how it is opened, where a reward is collected and where
/// the ticket is; later a finger points now and then at what can be collected, until the player has reached
/// level 5 or bought a pass. Stored for all events together; one that is cut off never returns.
class BattlePassTutor : public engine::Component {
  public:
    /// Beside the window, in its scene.
    static BattlePassTutor& Create(engine::Node& scene, live::BattlePassView& window,
                                   engine::Node& openButton);
    /// When the scene is ready, and again whenever there may be something new to collect.
    void Initialize();

    static bool IsTutorEnd() { return _tutorEnd == 1; }
    static bool IsSoftTutorEnd() { return _softTutorEnd == 1; }

  private:
    engine::Routine HardTutorial();
    engine::Routine SoftTutorial();
    /// Everything is locked for a moment, then only the target is free, with a finger on it.
    engine::Routine Guide(engine::Ref<engine::Node> target, engine::Vec2 finger, float maskSize);
    bool IsSoftTutorAvailable() const;
    bool IsCanStartSoftTutor() const;

    static inline const frame::SavedIntWrapper _tutorEnd{"battle_pass_tutor_end"},
        _softTutorEnd{"battle_pass_soft_tutor_end"};
    static inline const frame::SavedBoolWrapper _isHardTutorStarted{"battle_pass_hard_tutor_started"};
    engine::Ref<MaskableTutor> _tutor;
    engine::Ref<live::BattlePassView> _window;
    engine::Ref<engine::Node> _openButton;
    engine::RoutineHandle _softTutor;
    /// What the player has done so far in this scene.
    int _collected = 0, _buyClicks = 0;
};

}  // namespace core
