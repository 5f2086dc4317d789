#pragma once

#include "engine/tween.h"
#include "engine/visuals.h"
#include "frame/popups/pop_up.h"
#include "ui/widgets.h"

namespace ui {

/// Moves a tiled picture along without end, its tiles keeping their size when the screen turns.
class RawImageMover : public engine::Component {
  public:
    RawImageMover(Vec2 moveSpeed, Vec2 tileSize) : _moveSpeed(moveSpeed), _tileSize(tileSize) {}

  protected:
    void OnFrame() override;

  private:
    Vec2 _moveSpeed, _tileSize, _offset{0};
};

/// Stickers that fall in one after another and pile up on the lower edge of their node.
class StickerRain : public engine::Component {
  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    engine::Routine Fall();
    void Drop(int index);
};

/// Shows the loading screen's picture from the first frame on, before there are any pop-ups. The loading
/// screen then takes it over, even with stickers in the air.
void ShowOpening(Node& scene);

/// The loading screen of the start. Its bar doesn't measure work: it moves on a fixed schedule towards a
/// checkpoint, and the loading code completes it.
class LoadingPopUp : public frame::PopUp {
  public:
    static constexpr float CheckpointProgress = 0.7f;

    void Build() override;
    float LoadingDuration() const { return 10; }
    /// The longest time allowed for reaching the checkpoint once loading is done.
    float AcceleratedLoadingDuration() const { return 0.2f; }
    float CompletionDuration() const { return 0.25f; }

    void StartLoading();
    void AccelerateLoading(float duration);
    void ShowCheckpoint() { Jump(CheckpointProgress); }
    void CompleteLoading();
    void ShowCompleted() { Jump(1); }
    /// Stops the bar where it is.
    void StopLoading() { _animation.Kill(); }
    void ResetTexts();
    /// Shows "LOADING " and the information.
    void SetLoadingText(std::string_view info);

    float Progress() const { return _progressBar->Fill(); }

  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    void Run(float target, float duration);
    void Jump(float progress);
    void SetProgress(float progress);
    engine::Ref<Node> _picture;
    engine::Ref<engine::Panel> _progressBar;
    engine::Ref<engine::Label> _progressPercent, _loadingText;
    engine::TweenHandle _animation;
};

/// A lighter cover while scenes change. At the start it stays behind the loading screen, which the player
/// sees until the first scene stands.
class SoftLoadingPopUp : public frame::PopUp {
  public:
    void Build() override;
    void ShowPopUp() override;
    void SetLoadingText(std::string_view info);

  protected:
    void OnDisabled() override { SetLoadingText(""); }

  private:
    engine::Ref<engine::Label> _loadingText;
};

/// Closes both loading screens.
void HideLoading();

}  // namespace ui
