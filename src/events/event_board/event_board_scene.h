#pragma once

#include "core/board_scene.h"
#include "events/event_board/board_event.h"
#include "frame/counters.h"
#include "live/battle_pass_view.h"

namespace ui {
class Countdown;
}

namespace events {

/// The board of an event: one book, the event's time and its pass beside it. When time runs out the player is
/// led home.
class EventBoardScene : public core::BoardScene {
  public:
    engine::Signal<> StoryButtonClicked, BattlePassRewardCollect, BattlePassComplete;
    /// Call it once for each visit. It leads the player home at once if the event is over.
    void Initialize(const EventBoardVisit& visit);

  private:
    void BuildLook(const EventBoardLook& look);
    void BuildPass();
    void BuildEventBar();
    void WatchTime();
    void ShowPassProgress();
    void ShowPassOnEntry();
    void RunOutOfEnergy();
    void Leave();
    void EndEvent();

    std::shared_ptr<BoardEventWrapper> _event;
    std::string _stickerBookId;
    engine::Ref<live::BattlePassView> _pass;
    engine::Ref<ui::ProgressBar> _passBar;
    engine::Ref<ui::Countdown> _time;
    engine::Ref<engine::Node> _bookBadge;
    frame::GapWrapper _showPassGap{"event_board_last_time_show_battle_pass", true};
};

void BuildEventBoardScene(engine::Node& root);

}  // namespace events
