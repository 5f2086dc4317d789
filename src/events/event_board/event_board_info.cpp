/*
 * Fills the two pop-ups that explain an event's board, one for ordinary and one for special
 * energy. The special one has two endings, a tap to play or a choice between playing and leaving,
 * and ShowPopUp picks one by its mode.
 */
#include "events/event_board/event_board_info.h"

namespace events {

namespace Theme = ui::Theme;

void EventBoardInfoPopUp::Build() {
    Pages("Event", Theme::Purple,
          {{"energy_blue", "Tap the book for a new sticker. It costs blue energy"},
           {"star", "Merge matching stickers until they are finished"},
           {"battle_pass", "Paste them: every sticker brings you closer to a reward"}},
          "Play");
}

void EventBoardInfoPopUp::ShowPopUp(std::string_view title, std::function<void()> onClose) {
    SetTitle(title);
    FadeOutInfoPopUp::ShowPopUp(std::move(onClose));
}

void EventBoardSpecialInfoPopUp::Build() {
    constexpr engine::Vec2 Size{340, 138};
    Pages("Event", Theme::Yellow,
          {{"energy_special", "Stickers finished on the main board drop special energy"},
           {"star", "Spend it here on new stickers, and merge them"},
           {"battle_pass", "Paste the finished ones: every sticker brings you closer to a reward"}},
          "Play");
    // Takes the last child that Pages has left on the sheet, so nothing may be added in between.
    _tapToPlay = Sheet().Child(Sheet().ChildCount() - 1);
    _playOrLeave = Sheet().AddChild("PlayOrLeave", _tapToPlay->GetPlacement(), false);
    ui::AddButton(*_playOrLeave, engine::Place::Center({190, 0}, Size), Theme::Green, "Play",
                  [this] { HidePopUp(); });
    ui::AddButton(*_playOrLeave, engine::Place::Center({-190, 0}, Size), Theme::Coral, "Leave", [this] {
        HidePopUp();
        // OnLeave is optional and runs after the pop-up was told to hide.
        if (OnLeave) OnLeave();
    });
}

void EventBoardSpecialInfoPopUp::ShowPopUp(std::string_view title, Mode mode, std::function<void()> onClose) {
    const bool isTapToPlay = mode == Mode::TapToPlay;
    SetTitle(title);
    (isTapToPlay ? _playOrLeave : _tapToPlay)->SetActive(false);
    // The OK button must be the group that is still active.
    SetOkButton(isTapToPlay ? *_tapToPlay : *_playOrLeave);
    // The player has read the rules before and wants to decide: fade them in fast.
    _durationMultiplier = isTapToPlay ? 1 : 0.05f;
    // Comes last, so that the fade uses the multiplier chosen above: at 0.05 it takes a twentieth
    // of its usual time.
    FadeOutInfoPopUp::ShowPopUp(std::move(onClose));
}

}  // namespace events
