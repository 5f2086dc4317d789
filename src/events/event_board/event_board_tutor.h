#pragma once

#include "core/board_scene.h"
#include "events/event_board/board_event.h"
#include "live/event_pop_ups.h"

namespace events {

/// On the first visit to an event's board: how it is played, and after the first finished sticker where the
/// book is. A player who leaves during the lesson is not taught again.
class EventBoardTutor : public engine::Component {
  public:
    /// False, and nothing, for a player who knows it already.
    static bool TryCreate(core::BoardScene& scene, const BoardEventWrapper& event, engine::Node& bookButton);
    /// Until the first sticker is finished.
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
