#pragma once

#include "board/interactable.h"
#include "core/pop_ups/anchored_pop_up.h"
#include "frame/saved.h"

namespace core {

/// How many bubbles the player has opened.
class CollectRewardFromBubbleRepository {
  public:
    int NumberOfBubblesCollected() const { return _count; }
    void IncrementNumberOfBubblesCollected() { _count += 1; }

  private:
    frame::SavedIntWrapper _count{"NumberOfBubblesCollectedKey"};
};

/// Frees a sticker from its bubble. The very first bubble is free and doesn't burst; later ones cost gems or
/// an ad.
class OpenBubblePopUp : public AnchoredPopUp {
  public:
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(board::StickerInBubble& stickerInBubble);
    /// The player has too few gems.
    engine::Signal<> NotEnough;

  protected:
    void OnFrame() override;

  private:
    void UpdateView();
    void OpenForGems();
    void OpenForRewarded();
    void OpenBubble(engine::Ref<board::StickerInBubble> sticker);

    CollectRewardFromBubbleRepository _repository;
    /// Counts ads that were watched for a bubble which was gone by then, with its board. For each the player
    /// may open another bubble free.
    frame::SavedIntWrapper _paidCount{"open_bubble_paid_count"};
    engine::Ref<board::StickerInBubble> _sticker;
    engine::Ref<engine::Label> _time, _price;
    engine::Ref<engine::Node> _free, _gems, _rewarded;
    int _shownSeconds = -1;
};

}  // namespace core
