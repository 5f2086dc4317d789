#pragma once

#include <functional>
#include <vector>

#include "engine/node.h"
#include "frame/tween_data.h"

namespace frame {

/// One movement of a pop-up: puts its node at the start and returns the tween that moves it to the end.
using PopUpAnimation = std::function<engine::Tween()>;

/// Plays all animations of a pop-up's entrance or exit together. It reports the end once for each run: when
/// the last animation has ended or the run is stopped. A run that is started anew reports only the new end.
class PopUpAnimator {
  public:
    PopUpAnimator() = default;
    PopUpAnimator(const PopUpAnimator&) = delete;
    PopUpAnimator& operator=(const PopUpAnimator&) = delete;
    ~PopUpAnimator() { _playing.Kill(); }

    PopUpAnimator& Add(PopUpAnimation animation);
    void Clear();
    bool IsEmpty() const { return _anims.empty(); }

    void StartAllAnimations(std::function<void()> ended);
    void StopAllAnimations();
    /// Stops the run without reporting its end.
    void DropAllAnimations();
    /// Whether the end of a run is still to be reported.
    bool IsRunning() const { return _ended != nullptr; }

  private:
    void End();
    std::vector<PopUpAnimation> _anims;
    engine::TweenHandle _playing;
    std::function<void()> _ended;
};

/// The alpha of the node and everything in it.
PopUpAnimation CanvasGroupAnimation(NodeRef group, float startValue, float endValue, float duration,
                                    engine::Ease ease = {});
/// The alpha of a picture alone.
PopUpAnimation ImageFadeAnimation(NodeRef image, float startValue, float endValue, float duration);
PopUpAnimation ScaleAnimation(NodeRef target, float startValue, float endValue, float duration,
                              engine::Ease ease = {}, float delay = 0);
PopUpAnimation PivotAnimation(NodeRef panel, engine::Vec2 endPivot, float duration, engine::Ease ease = {});
PopUpAnimation MoveAnchorAnimation(NodeRef panel, float startPivotY, float endPivotY, float duration);
PopUpAnimation ChangeSizeDeltaAnimation(NodeRef label, engine::Vec2 startSize, engine::Vec2 endSize,
                                        float duration);

/// One after another the targets grow a little too large and settle.
struct StaggeredScale {
    float startScale = 0, overshootScale = 1.02f, endScale = 1;
    float delayBetweenTargets = 0.1f, scaleUpDuration = 0.82f, returnDuration = 0.48f;
};
PopUpAnimation StaggeredScalePopUpAnimation(std::vector<NodeRef> targets, const StaggeredScale& data = {});

}  // namespace frame
