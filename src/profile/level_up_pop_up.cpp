/*
 * Shows the new level above a shade that covers the screen, and lets one tap open the rewards.
 * Build makes the nodes and leaves the level's text empty. ShowPopUp fills it in, keeps the
 * payouts and arms the button; OpenRewards disarms it, plays the opening animation and then hands
 * the payouts to the rewards pop-up.
 */
#include "profile/level_up_pop_up.h"

#include "economy/rewards/currency_pop_up.h"
#include "frame/audio_service.h"

namespace profile {

using namespace engine;

void LevelUpPopUp::Build() {
    Node& shade = ui::AddShade(GetNode());
    // The shade itself is the button, which is why a tap beside the window counts too. Its scale
    // animation is turned off, or the whole shade would change its size under the finger.
    _tapButton = shade.Add<ui::ScaleButton>([this] { OpenRewards(); });
    _tapButton->SetActiveScaleAnimation(false);

    Node& window = GetNode().AddChild("Window", Place::Center({0, 60}, {900, 900}));
    Node& rays = ui::AddPicture(window, "bgunionrays3", {0, 0}, Vec2(1500)).GetNode();
    rays.Get<engine::Picture>()->SetColor(ui::Theme::Yellow.light.WithAlpha(0.75f));
    rays.Add<ui::IdleMotion>(ui::Spin());
    Node& prize = window.AddChild("Prize", Place::Center({0, 0}, Vec2(620)));
    // The opening animation works on this node. Star and badge are its children and so move along
    // with it.
    _opening._chest = prize;
    Node& star = ui::AddPicture(prize, "player_profile_star_sticker", {0, 20}, Vec2(620)).GetNode();
    star.Add<ui::IdleMotion>(ui::Breathe());
    Node& badge = ui::AddPanel(prize, Place::Center({0, -6}, {190, 190}), ui::Theme::Badge(ui::Theme::Purple))
                      .GetNode();
    _levelText = ui::AddText(badge, "", Place::Fill(16, 16, 16, 10), ui::Theme::OnCandy(110));

    Node& ribbon =
        ui::AddPanel(window, Place::Center({0, 480}, {640, 148}), ui::Theme::Ribbon(ui::Theme::Purple))
            .GetNode();
    ui::AddText(ribbon, "Level up!", Place::Fill(36, 10, 36, 0), ui::Theme::OnCandy(ui::Theme::Huge * 0.85f));
    Node& tap = ui::AddText(window, "Tap to see your rewards", Place::Center({0, -430}, {800, 90}),
                            ui::Theme::OnCandy())
                    .GetNode();
    tap.Add<ui::IdleMotion>(ui::Breathe());
    // The visuals lie above the shade and would keep taps from reaching its button. The loop
    // covers only direct children of the window; star and badge sit deeper, inside the prize, and
    // are switched off one by one below.
    for (size_t i = 0; i < window.ChildCount(); ++i)
        if (auto* visual = window.Child(i).Get<Visual>()) visual->SetCatchesInput(false);
    star.Get<engine::Picture>()->SetCatchesInput(false);
    badge.Get<Panel>()->SetCatchesInput(false);
    AnimateWindow(window);
}

void LevelUpPopUp::ShowPopUp(int level, economy::Payouts payouts, const std::string& placement) {
    _levelText->SetText(std::to_string(level));
    _payouts = std::move(payouts);
    _placement = placement;
    // OpenRewards left the button disabled the last time, so without this a second level-up could
    // not be tapped away.
    _tapButton->GetNode().SetInteractable(true);
    _opening.Reset();
    ShowPopUp();
    frame::Service<frame::IAudioService>().PlaySound(frame::KindOfSound::LevelUp);
}

void LevelUpPopUp::OpenRewards() {
    // The pop-up still fades out while the rewards fly.
    if (!_tapButton->GetNode().IsInteractable()) return;
    _tapButton->GetNode().SetInteractable(false);
    // The callback runs after ShowPopUp has returned, so it takes the payouts and the placement
    // from the members.
    _opening.Play(
        [this] {
            HidePopUp();
            economy::RewardsPopUp().ShowPlacement(_payouts, _placement);
        },
        {});
}

}  // namespace profile
