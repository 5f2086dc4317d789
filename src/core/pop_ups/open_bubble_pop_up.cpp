/*
 * Offers to open a sticker's bubble for gems, for a video or for free, and counts down the time it
 * has left. ShowPopUp picks the buttons once, OnFrame keeps the clock and closes the window when
 * the bubble is gone, and all three buttons end in OpenBubble. A video watched for a bubble that
 * vanished meanwhile is kept as a credit for a free one.
 */
#include "core/pop_ups/open_bubble_pop_up.h"

#include <fmt/format.h>

#include "economy/paying.h"
#include "engine/layout.h"
#include "frame/audio_service.h"
#include "frame/global_actions_service.h"
#include "services/ads/ad_service.h"
#include "ui/price.h"

namespace core {

using namespace engine;
using board::StickerInBubble;

void OpenBubblePopUp::Build() {
    constexpr Vec2 ButtonSize{250, 112};
    Node& bubble = Bubble({580, 270});
    _time = ui::AddText(bubble, "", Place::Center({0, 72}, {400, 80}), ui::Theme::Text(56));
    Node& buttons = bubble.AddChild("Buttons", Place::Center({0, -44}, {540, ButtonSize.y}));
    buttons.Add<Layout>(Layout::Options{.axis = Axis::Horizontal, .spacing = 30});
    _gems = ui::Priced(ui::AddButton(buttons, Place::Center({}, ButtonSize), ui::Theme::Green, "", [this] {
                OpenForGems();
            })).GetNode();
    ui::AddPicture(*_gems, "hard_curr", {-54, 4}, Vec2(64)).SetCatchesInput(false);
    _price = ui::AddText(*_gems, "", Place::Center({40, 4}, {120, 80}), ui::Theme::OnCandy(48));
    _rewarded = ui::AddButton(
                    buttons, Place::Center({}, ButtonSize), ui::Theme::Blue, "Free",
                    [this] { OpenForRewarded(); }, "video")
                    .GetNode();
    _free = ui::AddButton(bubble, Place::Center({0, 0}, {340, 130}), ui::Theme::Green, "Free", [this] {
                // Uses up a credit if there is one. The very first bubble is free without any, so
                // the count must stop at zero.
                _paidCount = std::max(_paidCount - 1, 0);
                OpenBubble(_sticker);
            }).GetNode();
}

void OpenBubblePopUp::ShowPopUp(StickerInBubble& stickerInBubble) {
    _sticker = stickerInBubble;
    UpdateView();
    Follow(stickerInBubble.GetNode());
    ShowPopUp();
}

void OpenBubblePopUp::UpdateView() {
    // Free if the player has never opened a bubble or has a credit left. The free button then
    // replaces both paid ones and the clock.
    const bool isFree =
        _sticker->IsHasBubble() && (_repository.NumberOfBubblesCollected() == 0 || _paidCount > 0);
    // A free bubble doesn't burst while the player decides. Meanwhile another may have been opened instead.
    _sticker->SetBubbleTimerStopped(isFree);
    _price->SetText(std::to_string(_sticker->OpenPrice()));
    // Seconds are never below zero, so -1 makes the next OnFrame write the text even if the new
    // bubble has the same time left.
    _shownSeconds = -1;
    _time->GetNode().SetActive(!isFree);
    _free->SetActive(isFree);
    _gems->SetActive(!isFree && _sticker->IsCanOpenForHard());
    _rewarded->SetActive(
        !isFree && _sticker->IsCanOpenForReward() &&
        frame::Service<services::IAdService>().IsRewardOn(services::AdRewardPlacement::unbubble_for_reward));
}

void OpenBubblePopUp::OnFrame() {
    if (!_sticker || !_sticker->IsHasBubble()) {
        // A window already fading out, or waiting for a video, is not interactable and is left
        // alone.
        if (GetNode().IsInteractable()) HidePopUp();
        return;
    }
    const int seconds = std::max(int(_sticker->BubbleTime()), 0);
    // The text is rebuilt only when the second changes. 125 seconds give "02:05"; whole hours are
    // cut off, so 3700 give "01:40".
    if (std::exchange(_shownSeconds, seconds) != seconds)
        _time->SetText(fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60));
}

void OpenBubblePopUp::OpenForGems() {
    if (!_sticker) return;
    // When the gems are not taken, the bubble stays closed and the window open, and NotEnough
    // tells the listener.
    if (!economy::TakeGems(_sticker->OpenPrice(), "open_bubble_" + _sticker->BubbleAnalyticName(),
                           _sticker->GetProduct()))
        return NotEnough.Raise();
    OpenBubble(_sticker);
}

void OpenBubblePopUp::OpenForRewarded() {
    if (!_sticker) return;
    const std::string placement =
        std::string(services::Name(services::AdRewardPlacement::unbubble_for_reward)) + "_" +
        _sticker->BubbleAnalyticName();
    // Holds its own Ref, so that the timer paused at the start is the one resumed at the end, even
    // if the window has moved on to another sticker.
    auto setWaiting = [this, sticker = _sticker](bool isWaiting) {
        if (sticker) sticker->SetBubbleTimerPaused(isWaiting);
        GetNode().SetInteractable(!isWaiting);
    };
    setWaiting(true);
    economy::WatchAd(
        placement, _sticker->GetProduct(),
        [this, setWaiting, sticker = _sticker] {
            setWaiting(false);
            // The bubble is gone although the video was watched: the credit makes a later one
            // free, and OpenBubble does nothing with the empty Ref.
            if (!sticker) _paidCount = _paidCount + 1;
            OpenBubble(sticker);
        },
        [setWaiting] { setWaiting(false); });
}

void OpenBubblePopUp::OpenBubble(Ref<StickerInBubble> sticker) {
    if (!sticker) return;
    frame::Service<frame::IAudioService>().PlaySound(frame::KindOfSound::OpenBubble);
    sticker->SetBubble(false);
    frame::Service<frame::IGlobalActionsService>().UnlockBubble();
    HidePopUp();
    // From the first opened bubble on, only a credit makes UpdateView offer a free one.
    _repository.IncrementNumberOfBubblesCollected();
}

}  // namespace core
