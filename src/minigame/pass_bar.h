#pragma once

#include "live/battle_pass.h"
#include "ui/widgets.h"

namespace minigame {

/// How far the player is in the event's pass, how long the event lasts, and how many rewards wait.
class PassBar : public engine::Component {
  public:
    static PassBar& Create(engine::Node& parent, const engine::Placement& placement,
                           engine::Color numberColor, std::function<void()> clicked);
    /// The label for the event's remaining time.
    engine::Label& TimeText() const { return *_timeText; }
    void UpdateView(int level, const live::PassProgress& progress, int notCollectedRewardsCount);

  private:
    engine::Ref<ui::ProgressBar> _bar;
    engine::Ref<engine::Node> _badge;
    engine::Ref<engine::Label> _level, _timeText, _countRewardsReadyText;
};

}  // namespace minigame
