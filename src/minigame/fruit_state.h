#pragma once

#include "core/scene_books.h"
#include "engine/ref.h"
#include "engine/routine.h"
#include "frame/game_states.h"
#include "minigame/fruit_event.h"

namespace economy {
enum class CurrencyType;
}
namespace services {
class AnalyticsService;
struct EventMission;
}  // namespace services

namespace minigame {

class FallStickerMergeEntryPoint;

void BuildFruitScene(engine::Node& root);

/// The player is in the fruit drop. Each visit loads the event's book, connects what happens in the box to
/// sounds, ads, offers and analytics, and leads back to the main board. While the book is on its way, the
/// player sees that the game is about to begin.
class FallStickerMergeEventState : public frame::IPayLoadedState<FallStickersEventStatePayload> {
  public:
    const frame::SceneEnum* Scene() const override;
    void Enter(FallStickersEventStatePayload payload) override;
    void Exit() override;

  private:
    engine::Routine InitializeRoutine();
    void Connect(FallStickerMergeEntryPoint& scene);
    services::EventMission Mission() const;
    /// One of the three analytics events about a pass.
    using PassEvent = void (services::AnalyticsService::*)(const std::string& levelName,
                                                           int collectedRewardsCount, bool isPurchased);
    void SendPass(PassEvent send) const;
    void SendPowerUpUsed(economy::CurrencyType type) const;

    FallStickersEventStatePayload _payload;
    std::string _stickerBookId;
    engine::Ref<FallStickerMergeEntryPoint> _entryPoint;
    engine::RoutineHandle _initRoutine;
    core::SceneBooks _books{
        [this] { frame::GameStateMachine::Instance().Enter(frame::StateName::fallStickerMerge, _payload); }};
};

}  // namespace minigame
