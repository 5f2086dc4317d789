/*
 * Pays out a tapped sticker's reward once. ShowPopUp remembers the sticker and the caller's
 * action, Collect pays, runs the action and closes, and HidePopUp forgets both. The sticker may
 * vanish while the window is open, so it is checked before each use.
 */
#include "core/pop_ups/collect_reward_from_sticker_pop_up.h"

#include <fmt/format.h>

#include <utility>

#include "core/pop_ups/info_pop_ups.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "frame/popups/pop_up_service.h"

namespace core {

using namespace engine;

void CollectRewardFromStickerPopUp::Build() {
    Node& bubble = Bubble({620, 360});
    _title = ui::AddText(bubble, "", Place::Center({-30, 118}, {440, 70}), ui::Theme::Text(46));
    _description = ui::AddText(bubble, "", Place::Center({0, 42}, {540, 90}), ui::Theme::Text(34));
    _collect =
        ui::AddButton(bubble, Place::Center({0, -84}, {340, 116}), ui::Theme::Green, "Collect", [this] {
            Collect();
        }).GetNode();
    ui::AddIconButton(bubble, Place::Center({246, 118}, {80, 80}), ui::Theme::Blue, "info", [this] {
        if (_sticker)
            frame::Service<frame::IPopUpService>().GetPopUp<InfoStickerStagesPopUp>().ShowPopUp(
                _sticker->CollectableStickerInfo().Title, _sticker->Stages());
    });
}

void CollectRewardFromStickerPopUp::ShowPopUp(board::ICollectableSticker& collectableSticker,
                                              std::function<void()> onCollect) {
    // While opening is barred, the call does nothing and the action is dropped without being run.
    if (!_canOpen) return;
    _sticker = collectableSticker;
    _onCollect = std::move(onCollect);
    const board::CollectableStickerInfo& info = collectableSticker.CollectableStickerInfo();
    _title->SetText(fmt::format("{}({}lvl)", info.Title, info.Level));
    _description->SetText(info.Description);
    Follow(collectableSticker.GetNode());
    ShowPopUp();
}

void CollectRewardFromStickerPopUp::HidePopUp() {
    if (!_canClose) return;
    AnchoredPopUp::HidePopUp();
    // A window that is closing must not pay any more, since the sticker would stay on the board.
    _sticker = nullptr;
    _onCollect = nullptr;
}

void CollectRewardFromStickerPopUp::Collect() {
    // The sticker is gone, so the window closes without paying.
    if (!_sticker) return HidePopUp();
    // Payout and position are read first, because the action below may destroy the sticker.
    const economy::IAPPayout payout = _sticker->CollectableStickerInfo().RewardPayout;
    const Vec2 start = _sticker->GetNode().WorldPosition();
    economy::Rewards().HandlePayouts({payout}, _sticker->ItemAnalyticName());
    economy::RewardsPopUp().Show(payout, start);
    // Collected once, whatever the action does to the sticker.
    if (auto onCollect = std::exchange(_onCollect, nullptr)) onCollect();
    // Cleared here as well, since HidePopUp returns early while closing is barred. A second tap
    // then finds no sticker and pays nothing.
    _sticker = nullptr;
    HidePopUp();
    OnCollect.Raise();
}

}  // namespace core
