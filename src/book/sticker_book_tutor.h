#pragma once

#include "core/tutorials/finger_animator.h"
#include "frame/timers.h"

namespace book {

class HintButton;
class StickerBookEntryPoint;

/// Teaches in the pauses that a player makes: where the next sticker of the first book belongs, and after the
/// first one that was pasted also that the map can be moved. A lesson that is interrupted by pasting comes
/// again in the next pause.
class StickerBookTutor : public engine::Component {
  public:
    /// Defines the lesson for the hint service, which begins it.
    static void Define();

  protected:
    void OnCreated() override;
    void OnFrame() override;

  private:
    void AwaitPause();
    void ShowNextLesson();
    engine::Routine ShowMoveMap();
    /// Whichever is shown.
    void StopLesson();
    /// The player has seen it, or knows it already.
    void EndMoveMap();
    void ReportPasting();
    void ShowNextSticker();

    engine::Ref<StickerBookEntryPoint> _scene;
    engine::Ref<core::TutorFingerAnimator> _finger;
    engine::Ref<engine::Node> _from, _to;  ///< Where the finger moves the map.
    engine::RoutineHandle _moveMap;
    frame::CustomTimer _idleDelayTimer;
    bool _isMovingMap = false;
    float _sizeBefore = 0;  ///< Not 0: the map was brought closer.
    engine::Vec2 _fingerPlace{0};
};

/// Points once at the hint button, and locks everything else until the player has used a hint.
class StickerBookHintTutor : public engine::Component {
  public:
    static void TryStart(StickerBookEntryPoint& scene, HintButton& hintButton);

  private:
    engine::Routine Show(engine::Ref<engine::Node> hintButton);
};

}  // namespace book
