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

/// Opens a sticker that is locked in a bubble: the very first one for nothing and without hurry, later ones
/// for gems or an ad before they burst.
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
    /// Ads that were watched for bubbles which had gone by then, with their board: so many others are free.
    frame::SavedIntWrapper _paidCount{"open_bubble_paid_count"};
    engine::Ref<board::StickerInBubble> _sticker;
    engine::Ref<engine::Label> _time, _price;
    engine::Ref<engine::Node> _free, _gems, _rewarded;
    int _shownSeconds = -1;
};

}  // namespace core
