#pragma once

#include "core/board_scene.h"
#include "events/event_board/board_event.h"
#include "live/event_pop_ups.h"

namespace events {

/// The lesson on the first visit to an event's board. It explains the rules and, after the first finished
/// sticker, points at the book. A player who leaves during the lesson is not taught again.
class EventBoardTutor : public engine::Component {
  public:
    /// Returns false for a player who has already had the lesson.
    static bool TryCreate(core::BoardScene& scene, const BoardEventWrapper& event, engine::Node& bookButton);
    /// True until the first sticker is finished.
    bool IsFirstStep() const { return !_isPointing; }

  protected:
    void OnDestroyed() override;

  private:
    void ShowInfo(const BoardEventWrapper& event);
    engine::Routine PointAtBook();
    engine::Ref<core::BoardScene> _scene;
    engine::Ref<engine::Node> _bookButton;
    engine::Ref<live::FadeOutInfoPopUp> _info;
    std::string _key;
    engine::Connection _collected;
    bool _isStarted = false, _isPointing = false;
};

}  // namespace events
