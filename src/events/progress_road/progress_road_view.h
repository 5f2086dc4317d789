#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "events/progress_road/progress_road_model.h"
#include "frame/popups/pop_up.h"
#include "ui/widgets.h"

namespace economy {
class DailyTasksPinataMessage;
}  // namespace economy

namespace profile {
class PlayerProfileVisualiser;
}

namespace ui {
class IconFetcher;
}

namespace events {

class ProgressRoadEventWrapper;
class RoadPicture;

/// A book beside the road: pale until it is finished.
class ProgressRoadCellView : public engine::Component {
  public:
    static constexpr engine::Vec2 Size{248, 300};
    static constexpr float AnimationDuration = 0.8f;
    static ProgressRoadCellView& Build(engine::Node& parent);

    void UpdateViewFast(const ProgressRoadCellData& data, bool isCompleted, bool isNext);
    void ShowCompleteAnimation();
    void ShowCreationAnimation(bool isCompleted);

  protected:
    void OnDisabled() override;

  private:
    void ApplyState(bool isCompleted);
    void Play(engine::Sequence steps, bool isCompleted);

    engine::Ref<engine::Node> _content, _incompleteView, _completeView, _check, _glow;
    engine::Ref<ui::IconFetcher> _whitePreview, _colorPreview;
    engine::Ref<engine::Label> _label;
    engine::TweenHandle _animation;
    std::string _previewId;
};

/// The road of the present stage with its books, its prize and its time. Books that were finished since the
/// last showing are celebrated one after another.
class ProgressRoadView : public frame::PopUp {
  public:
    ProgressRoadView() : PopUp(frame::PopUpAutoHideBannerAndCurrency) {}
    void Build() override;
    /// Without a play callback there is no play button.
    void Show(std::shared_ptr<ProgressRoadEventWrapper> event, std::function<void()> onPlay);
    void HidePopUp() override;
    engine::Node& Books() const { return *_container; }

  protected:
    void OnDisabled() override { ReleaseContext(); }

  private:
    void ReleaseContext();
    engine::Routine Watch();
    /// False when the time is over; then the screen closes.
    bool UpdateTimer();
    void RefreshProgress();
    void RenderView(bool animateCreation);
    void CreateCells();
    void LayRoad();
    void UpdateProgressTexts(int passed);
    /// Moves the player's face to this book, or after the last one to the prize.
    void Travel(int index);
    void UpdatePayoutVisibility();
    engine::Routine Present(std::vector<int> completed, int passed, bool animateCreation);
    void Claim();
    void TogglePinataMessage();

    std::shared_ptr<ProgressRoadEventWrapper> _event;
    std::function<void()> _onPlay;
    engine::RoutineHandle _watch, _presentation;
    TimeSave _renderedStageStart;
    int _renderedCompletedCount = 0;

    engine::Ref<engine::Node> _window, _container, _rewardGlow, _traveller;
    engine::Ref<profile::PlayerProfileVisualiser> _face;
    engine::Ref<RoadPicture> _road;
    std::vector<size_t> _stops;
    std::vector<engine::Ref<ProgressRoadCellView>> _cells;
    engine::Ref<engine::Label> _title, _stage, _timer;
    engine::Ref<ui::ProgressBar> _progress;
    engine::Ref<engine::Picture> _reward;
    engine::Ref<engine::Label> _rewardAmount;
    engine::Ref<ui::ScaleButton> _claimButton, _playButton;
    engine::Ref<economy::DailyTasksPinataMessage> _message;
};

}  // namespace events
