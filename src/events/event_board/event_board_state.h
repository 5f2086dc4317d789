#pragma once

#include "core/scene_books.h"
#include "events/event_board/board_event.h"
#include "services/analytics/live_ops_event_analytic_wrapper.h"

namespace events {

class EventBoardScene;

/// The player is on the board of an event, or in its sticker book, which leads back to the board. Each kind
/// of board has a state of its own.
class EventBoardState : public frame::IPayLoadedState<EventBoardVisit> {
  public:
    explicit EventBoardState(const EventBoardKind& kind);
    const frame::SceneEnum* Scene() const override { return &_kind.Scene; }
    void Enter(EventBoardVisit visit) override;
    void Exit() override;

  private:
    void Begin();
    engine::Routine InitRoutine();
    void Connect(EventBoardScene& scene);
    void ReEnter(bool isEnterFromCore);
    void GoToStickerBook();
    void EnterStickerBook();
    void SendPass(void (services::AnalyticsService::*send)(const std::string&, int, bool)) const;
    /// Called with every pasted sticker, so that a player who never returns to the board still gets the
    /// pass's rewards.
    void RaisePassLevel();
    bool IsActive() const;

    const EventBoardKind& _kind;
    EventBoardVisit _visit;
    services::LiveOpsEventAnalyticWrapper _missions;
    core::SceneBooks _books;
    engine::Ref<EventBoardScene> _entryPoint;
    engine::RoutineHandle _initRoutine;
};

/// Adds one state and one scene for each kind of board.
void AddEventBoards();

}  // namespace events
