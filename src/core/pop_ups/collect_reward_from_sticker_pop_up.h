#pragma once

#include "board/interactable.h"
#include "core/pop_ups/anchored_pop_up.h"

namespace core {

/// Shows the reward that a sticker gives at its present stage, and grants it.
class CollectRewardFromStickerPopUp : public AnchoredPopUp {
  public:
    void Build() override;
    using PopUp::ShowPopUp;
    /// The caller removes the sticker once it was collected.
    void ShowPopUp(board::ICollectableSticker& collectableSticker, std::function<void()> onCollect);
    void HidePopUp() override;

    engine::Signal<> OnCollect;
    // Tutorials keep the pop-up closed, or open.
    void SetCanOpen(bool value) { _canOpen = value; }
    void SetCanClose(bool value) { _canClose = value; }
    engine::Node& CollectButton() const { return *_collect; }

  private:
    void Collect();
    engine::Ref<board::ICollectableSticker> _sticker;
    std::function<void()> _onCollect;
    engine::Ref<engine::Label> _title, _description;
    engine::Ref<engine::Node> _collect;
    bool _canOpen = true, _canClose = true;
};

}  // namespace core
