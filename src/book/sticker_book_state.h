#pragma once

#include <memory>

#include "content/catalogue/levels_configuration.h"
#include "core/sticker_book_payload.h"
#include "engine/ref.h"
#include "engine/routine.h"
#include "frame/game_states.h"

namespace engine {
class Node;
}

namespace book {

class StickerBookCompleteRewardsRoutine;
class StickerBookEntryPoint;

/// The player pastes stickers into one book. The payload says what the visit offers and where it leads
/// afterwards.
class StickerBookState : public frame::IPayLoadedState<core::StickerBookStatePayload> {
  public:
    const frame::SceneEnum* Scene() const override;
    void Enter(core::StickerBookStatePayload payload) override;
    void Exit() override;

  private:
    engine::Routine InitRoutine();
    /// Returns whether the book is open.
    bool TryInitialize();
    void Connect(StickerBookEntryPoint& scene);
    void OfferRetry();
    void SetLevelAsPassed();
    /// Marks a finished book in every kind of visit, or it would be entered again and again.
    void MarkComplete() const;
    void ShowRewards();
    void Leave();

    core::StickerBookStatePayload _payload;
    std::shared_ptr<const content::LevelInfo> _activeLevelInfo;
    engine::Ref<StickerBookEntryPoint> _entryPoint;
    std::shared_ptr<StickerBookCompleteRewardsRoutine> _completeRewards;
    engine::RoutineHandle _initRoutine, _download;
};

void BuildStickerBookScene(engine::Node& root);

}  // namespace book
