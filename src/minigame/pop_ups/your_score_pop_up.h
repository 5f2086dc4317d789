#pragma once

#include <functional>

#include "minigame/score.h"
#include "ui/window_pop_up.h"

namespace minigame {

/// Tells the run's score: a nice try or a new record.
class YourScorePopUp : public ui::WindowPopUp {
  public:
    YourScorePopUp() : WindowPopUp(frame::PopUpAutoHideCurrency) {}
    void Build() override;
    void Initialize(std::function<void()> showLeaderboard, std::function<void()> tryAgain);
    void ShowPopUp() override;

  private:
    std::function<void()> _showLeaderboard, _tryAgain;
    ScoreWrapper _score;
    engine::Ref<engine::Node> _niceTryViews, _yourRecordViews;
    engine::Ref<engine::Label> _currentScore, _bestScore;
};

/// Shows a picture of the full box before it is emptied.
class LosePopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    using WindowPopUp::ShowPopUp;
    void ShowPopUp(const engine::Sprite& picture, std::function<void()> restartAction);

  private:
    engine::Ref<engine::Picture> _picture;
    std::function<void()> _restartAction;
};

}  // namespace minigame
