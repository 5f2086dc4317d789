/*
 * Builds a pill that is one big button, with the pass level, a progress bar, a time label and a
 * badge for waiting rewards. Create leaves the texts empty: UpdateView fills in level, progress
 * and rewards, while the time label is left to the caller through TimeText.
 */
#include "minigame/pass_bar.h"

namespace minigame {

using namespace engine;

PassBar& PassBar::Create(Node& parent, const Placement& placement, Color numberColor,
                         std::function<void()> clicked) {
    Node& node = ui::AddPanel(parent, placement, ui::Theme::Pill()).GetNode();
    node.Add<ui::ScaleButton>(std::move(clicked));
    auto& pass = node.Add<PassBar>();
    // Offsets count from the centre, so this puts the icon 72 from the left edge. It takes a
    // placement with a real width in size.x.
    ui::AddPicture(node, "battle_pass", {-placement.size.x / 2 + 72, 2}, Vec2(92));
    Node& level =
        ui::AddPanel(node, Place::At({0, 1}, {-4, 14}, {62, 62}), ui::Theme::Badge(ui::Theme::Purple))
            .GetNode();
    TextStyle number = ui::Theme::OnCandy(ui::Theme::Small);
    number.color = numberColor;
    pass._level = ui::AddText(level, "", Place::Fill(4, 4, 4, 0), number);
    pass._bar = ui::AddProgressBar(node, Place::Fill(130, 56, 36, 18), ui::Theme::Green, ui::Theme::Small);
    // The insets leave a strip 42 high, from 12 to 54, just clear of the bar, which begins at 56.
    // The height in placement.size.y must therefore be real, too.
    pass._timeText = ui::AddText(node, "", Place::Fill(130, 12, 36, placement.size.y - 54),
                                 ui::Theme::Text(ui::Theme::Tiny));
    pass._badge = ui::AddPanel(node, Place::At({1, 1}, {4, 14}, {58, 58}), ui::Theme::Badge(ui::Theme::Coral))
                      .GetNode();
    pass._countRewardsReadyText =
        ui::AddText(*pass._badge, "", Place::Fill(4, 4, 4, 0), ui::Theme::OnCandy(ui::Theme::Small));
    return pass;
}

void PassBar::UpdateView(int level, const live::PassProgress& progress, int notCollectedRewardsCount) {
    _level->SetText(std::to_string(level));
    // At the last level the bar is full, whatever Fraction says.
    _bar->SetProgress(progress.IsMax ? 1 : progress.Fraction, progress.IsMax ? 0 : 0.3f);
    _bar->SetText(progress.Text());
    _badge->SetActive(notCollectedRewardsCount > 0);
    _countRewardsReadyText->SetText(std::to_string(notCollectedRewardsCount));
}

}  // namespace minigame
