#pragma once

#include "engine/signal.h"
#include "frame/all_services.h"

namespace frame {

/// Turns the player's actions in every mode into events that features can count. An action in a mode raises
/// the general event first and then the mode's own.
class GlobalActionsService : public IService {
  public:
    using Event = engine::Signal<>;

    Event Merged, CoreMerged, BigStickerBookMerged, BigStickerBookSpecialMerged, StoryMerged,
        StorySpecialMerged, FruitDropMerged;
    Event StickerCollected, CoreStickerCollected, BigStickerBookStickerCollected,
        BigStickerBookSpecialStickerCollected, StoryStickerCollected, StorySpecialStickerCollected;
    Event StickerPasted, CoreStickerPasted, BigStickerBookStickerPasted, BigStickerBookSpecialStickerPasted,
        StoryStickerPasted, StorySpecialStickerPasted;
    Event LoggedIn, ClassicStickerBookCompleted, DeliveryElementSent, DeliveryBookCompleted, HintUsed,
        BubbleUnlocked;
    engine::Signal<int> HorseRaceStageReached, FruitDropScoreChanged;

    void MergeCore() { Raise(Merged, CoreMerged); }
    void MergeBigStickerBook() { Raise(Merged, BigStickerBookMerged); }
    void MergeBigStickerBookSpecial() { Raise(Merged, BigStickerBookSpecialMerged); }
    void MergeStory() { Raise(Merged, StoryMerged); }
    void MergeStorySpecial() { Raise(Merged, StorySpecialMerged); }
    void MergeFruitDrop() { Raise(Merged, FruitDropMerged); }

    /// For a mode without a collected event of its own.
    void CollectSticker() { StickerCollected.Raise(); }
    void CollectCoreSticker() { Raise(StickerCollected, CoreStickerCollected); }
    void CollectBigStickerBookSticker() { Raise(StickerCollected, BigStickerBookStickerCollected); }
    void CollectBigStickerBookSpecialSticker() {
        Raise(StickerCollected, BigStickerBookSpecialStickerCollected);
    }
    void CollectStorySticker() { Raise(StickerCollected, StoryStickerCollected); }
    void CollectStorySpecialSticker() { Raise(StickerCollected, StorySpecialStickerCollected); }

    void PasteCoreSticker() { Raise(StickerPasted, CoreStickerPasted); }
    void PasteBigStickerBookSticker() { Raise(StickerPasted, BigStickerBookStickerPasted); }
    void PasteBigStickerBookSpecialSticker() { Raise(StickerPasted, BigStickerBookSpecialStickerPasted); }
    void PasteStorySticker() { Raise(StickerPasted, StoryStickerPasted); }
    void PasteStorySpecialSticker() { Raise(StickerPasted, StorySpecialStickerPasted); }

    void LogIn() { LoggedIn.Raise(); }
    void CompleteClassicStickerBook() { ClassicStickerBookCompleted.Raise(); }
    void SendDeliveryElement() { DeliveryElementSent.Raise(); }
    void CompleteDeliveryBook() { DeliveryBookCompleted.Raise(); }
    void ReachHorseRaceStage(int stage) { HorseRaceStageReached.Raise(stage); }
    void UseHint() { HintUsed.Raise(); }
    void UnlockBubble() { BubbleUnlocked.Raise(); }
    void ChangeFruitDropScore(int score) { FruitDropScoreChanged.Raise(score); }

  private:
    static void Raise(Event& general, Event& specific) {
        general.Raise();
        specific.Raise();
    }
};
/// The service is registered under this name.
using IGlobalActionsService = GlobalActionsService;

}  // namespace frame
