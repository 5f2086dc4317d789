#pragma once

#include <functional>
#include <string>

#include "engine/tween.h"
#include "ui/widgets.h"

namespace ui {

/// The contents of a toast about a finished task.
struct DailyTaskHintData {
    std::string title;
    engine::Sprite icon;
    int targetValue = 1;
    engine::Sprite rewardIcon;
    std::string rewardAmount;
    engine::Sprite progressPointsIcon;
    int progressPoints = 0;
};

/// The toast that slides in from the top when a daily task is done, and shows its last step being completed.
class DailyTaskHint : public engine::Component {
  public:
    static DailyTaskHint& Build(Node& parent);
    /// `ended` is called once, when the toast has left the screen or was hidden earlier.
    void Show(const DailyTaskHintData& task, std::function<void()> onNeedFeedback,
              std::function<void()> ended);
    void Hide() { _animation.Kill(); }

  protected:
    void OnDisabled() override { Hide(); }

  private:
    engine::Sequence Play(int targetValue, const std::function<void()>& onNeedFeedback);
    void SetComplete(bool isComplete);
    void RestoreDefaultState();

    engine::Ref<Node> _backdrop, _card, _completeMark;
    engine::Ref<engine::Label> _title, _rewardAmount, _progressPoints;
    engine::Ref<engine::Picture> _icon, _rewardIcon, _progressPointsIcon;
    engine::Ref<ProgressBar> _progressBar;
    engine::TweenHandle _animation;
};

}  // namespace ui
