/*
 * Builds the switch from two panels in the same place, one for each mode, and a sign on the canvas
 * that fades in and out. A press flips the saved mode first and then updates panels and sign,
 * since both read the mode anew. Create fills in the references that these later steps use.
 */
#include "board/emitters/double_game_mode_button.h"

#include "board/emitters/double_game_mode.h"

namespace board {

using namespace engine;
namespace Theme = ui::Theme;

EmitDoubleSwitchGameModeButton& EmitDoubleSwitchGameModeButton::Create(Node& parent,
                                                                       const Placement& placement,
                                                                       Node& canvas) {
    // Availability decides here whether the node starts active; nothing in this class shows or
    // hides it later.
    Node& node = parent.AddChild("DoubleGameMode", placement, DoubleGameModeConstants::IsAvailable());
    auto& button = node.Add<EmitDoubleSwitchGameModeButton>();
    node.Add<ui::ScaleButton>([&button] { button.SwitchGameMode(); });
    auto view = [&node](const Theme::Candy& candy, const char* text) {
        Node& view = ui::AddPanel(node, Place::Fill(), Theme::SquareButton(candy)).GetNode();
        ui::AddPicture(view, "energy", {0, 14}, Vec2(48));
        ui::AddText(view, text, Place::Center({0, -24}, {86, 40}), Theme::OnCandy(Theme::Tiny));
        return Ref<Node>(view);
    };
    button._onView = view(Theme::Coral, "x2");
    button._offView = view(Theme::Grey, "x1");
    button.ShowMode();

    Node& sign =
        ui::AddPanel(canvas, Place::Center({0, 60}, {820, 210}), Theme::Ribbon(Theme::Coral)).GetNode();
    // The sign lies over the board and must let touches through to it.
    sign.SetBlocksInput(false);
    sign.SetActive(false);
    button._sign = sign;
    button._signText = ui::AddText(sign, "", Place::Fill(40, 16, 40, 10), Theme::OnCandy(Theme::Large));
    return button;
}

void EmitDoubleSwitchGameModeButton::SwitchGameMode() {
    DoubleGameModeConstants::SwitchGameModeState();
    ShowMode();
    ShowSign();
}

void EmitDoubleSwitchGameModeButton::ShowMode() {
    const bool isOn = DoubleGameModeConstants::IsDoubleGameModeActive();
    _onView->SetActive(isOn);
    _offView->SetActive(!isOn);
}

void EmitDoubleSwitchGameModeButton::ShowSign() {
    constexpr float FadeDuration = 0.25f, DelayUntilFadeOut = 1.1f;
    _signText->SetText(DoubleGameModeConstants::IsDoubleGameModeActive()
                           ? "Double mode!\n2 energy, bigger stickers"
                           : "Back to 1 energy per sticker");
    // The sequence takes 0.25 + 1.1 + 0.25 = 1.6 seconds. Without the kill, a second press within
    // that time would leave the old one running, and its callback would hide the sign just shown
    // again.
    _fadeTween.Kill();
    _sign->SetActive(true);
    // A killed fade may have stopped at any alpha, so each showing starts from 0.
    _sign->SetAlpha(0);
    _fadeTween = Sequence()
                     .Append(FadeTo(_sign, 1, FadeDuration))
                     .AppendInterval(DelayUntilFadeOut)
                     .Append(FadeTo(_sign, 0, FadeDuration))
                     .AppendCallback([sign = _sign] { sign->SetActive(false); })
                     .SetUnscaled()
                     .Link(_sign)
                     .Play();
}

}  // namespace board
