#pragma once

#include <memory>

#include "live/event_wrapper.h"
#include "minigame/fruit_event_config.h"
#include "minigame/skin.h"

namespace minigame {

/// The live event of the fruit drop, which the code also calls FallStickers, FallStickerMerge and FruitMerge:
/// all are the same game. Each run of the event has its own pass.
class FallStickersEventWrapper : public live::UniqueEventWrapper,
                                 public std::enable_shared_from_this<FallStickersEventWrapper> {
  public:
    FallStickersEventWrapper(live::EventRow row, live::LevelGetter level);

    /// Null without a configuration; then nothing of the event is ever seen.
    const std::shared_ptr<const FallStickersEventInfo>& Info() const { return _info; }
    /// Null until the skin has arrived; before that the event cannot be entered.
    const std::shared_ptr<FruitMergeSkinBundle>& Skin() const { return _skin; }
    /// Each view requests the skin, until it has come. It may arrive later: listen to SkinDownloaded. While
    /// it can't be had, the event wears the game's own look.
    void FetchEventSkin();
    engine::Signal<> SkinDownloaded;

    bool IsCanCreateView() const override;
    bool HasContents() const override { return _info != nullptr; }
    std::vector<std::string> Packs() const override;
    static std::vector<std::string> AllPacks();
    bool IsComplete() const override;
    bool CalculateIsNotificationActive() const override;
    std::string Title() const override;
    const live::BattlePassConfig* Pass() const { return _info ? &_info->BattlePassConfig : nullptr; }

    /// Takes the player to the box; false when the event cannot be entered now.
    bool TryStartEvent();
    bool IsCanStartEvent() const;
    /// For testers: starts the game even when the event is over or closed to the player.
    void StartEvent();

  private:
    std::shared_ptr<const FallStickersEventInfo> _info;
    std::shared_ptr<FruitMergeSkinBundle> _skin;
    bool _isSkinRequested = false;
};

/// What the game's state is entered with.
struct FallStickersEventStatePayload {
    std::shared_ptr<FallStickersEventWrapper> Event;
    bool IsInterFromCore = true;
    /// Then the player is led home; none for testers, who also play an event that isn't on.
    frame::TimeSave End;
};

}  // namespace minigame
