#pragma once

#include <functional>

#include "engine/tween.h"
#include "events/daily_tasks/daily_task_view_model.h"
#include "ui/state_views.h"
#include "ui/widgets.h"

namespace events {

/// A row of the window: one task with its progress and reward. A tap claims the reward of a finished task.
class DailyTaskView : public engine::Component {
  public:
    static constexpr engine::Vec2 Size{922, 222};
    /// Gets the places in the world where the reward and the points are shown.
    using Claim = std::function<void(int taskId, engine::Vec2 reward, engine::Vec2 points)>;
    static DailyTaskView& Build(engine::Node& parent);

    void Initialize(const DailyTaskViewModel& task, Claim claim);
    void UpdateView(const DailyTaskViewModel& task);
    void AnimateShow(float delay);
    /// The row folds up, so that the others close the gap. Then it unfolds as a claimed task at the place to
    /// which `moveToBottom` has moved it.
    void AnimateClaim(const DailyTaskViewModel& task, std::function<void()> moveToBottom);
    void Release();

    const DailyTaskViewModel& ViewModel() const { return _task; }
    engine::Node& ClaimTarget() const { return *_collect; }

  protected:
    void OnDisabled() override { _animation.Kill(); }

  private:
    void TryClaim();
    void Apply(const DailyTaskViewModel& task);
    void SetTouchable(bool isTouchable);
    void Play(engine::Sequence steps);
    void RestoreRest();

    DailyTaskViewModel _task;
    Claim _claim;
    engine::TweenHandle _animation;
    float _targetAlpha = 1;

    engine::Ref<engine::Node> _pivot;
    engine::Ref<engine::Panel> _ground;
    engine::Ref<engine::Picture> _icon, _reward;
    engine::Ref<engine::Label> _title, _rewardAmount, _points;
    engine::Ref<engine::Node> _pointsIcon, _collect;
    engine::Ref<ui::ProgressBar> _progress;
    ui::StateViews<DailyTaskViewState> _views;
};

}  // namespace events
