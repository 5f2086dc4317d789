/*
 * Routes a tap on a sticker to a pop-up by the components on its node. The board's click input
 * feeds TryInteract, and the bubble pop-up's NotEnough signal goes to the caller's action.
 */
#include "core/pop_ups/interactable_system.h"

#include "board/board.h"
#include "board/merge_input.h"
#include "board/sticker.h"
#include "core/pop_ups/collect_reward_from_sticker_pop_up.h"
#include "core/pop_ups/info_pop_ups.h"
#include "core/pop_ups/open_bubble_pop_up.h"
#include "frame/popups/pop_up_service.h"

namespace core::InteractableSystem {

void Initialize(board::Board& board, std::function<void()> notEnoughGems) {
    auto& click = board.GetNode().Add<board::ClickInput>();
    click.OnClick.SubscribeForever(TryInteract);
    auto& openBubble = frame::Service<frame::IPopUpService>().GetPopUp<OpenBubblePopUp>();
    click.Keep(openBubble.NotEnough.Subscribe(std::move(notEnoughGems)));
}

void TryInteract(board::Sticker& clickable) {
    auto& popUps = frame::Service<frame::IPopUpService>();
    const engine::Node& node = clickable.GetNode();
    auto* bubble = node.Get<board::StickerInBubble>();
    // A closed bubble comes before everything else: the sticker inside gives no reward or
    // information until it is opened.
    if (bubble && bubble->IsHasBubble()) return popUps.GetPopUp<OpenBubblePopUp>().ShowPopUp(*bubble);
    if (auto* reward = node.Get<board::ICollectableSticker>())
        popUps.GetPopUp<CollectRewardFromStickerPopUp>().ShowPopUp(
            *reward, [sticker = engine::Ref<board::Sticker>(clickable)] {
                // The pop-up may outlive the sticker, so the action holds a Ref and checks it
                // before destroying.
                if (sticker) sticker->DestroySticker();
            });
    if (auto* info = node.Get<board::IInfoProvider>()) popUps.GetPopUp<InfoAboutPopUp>().ShowPopUp(*info);
}

}  // namespace core::InteractableSystem
