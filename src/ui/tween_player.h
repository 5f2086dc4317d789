#pragma once

#include <functional>
#include <vector>

#include "engine/node.h"
#include "engine/signal.h"
#include "ui/tween_animations.h"

namespace ui {

/// Plays a list of steps as one sequence, on demand or by itself. Each Play begins anew with the present
/// steps. It ends an earlier play, whose completion callback is then never called.
class TweenPlayer : public engine::Component {
  public:
    enum class AutoplayType { WhenCreated, WhenEnabled, Nothing };
    enum class PlayType { Forward, Backward };

    explicit TweenPlayer(std::vector<TweenAnimation> steps = {},
                         AutoplayType autoplay = AutoplayType::Nothing)
        : AnimationSteps(std::move(steps)), _autoplayMode(autoplay) {}

    std::vector<TweenAnimation> AnimationSteps;
    TweenAnimation& AddAnimation(TweenAnimation step) { return AnimationSteps.emplace_back(std::move(step)); }
    /// A player that starts by itself then waits, at its first step's start values, for TogglePause.
    bool startPaused = false;
    engine::Signal<> OnStartEvent, OnFinishedEvent, OnProgressEvent;

    /// In a backward play start event and finished event change their places.
    void SetPlayType(PlayType type) { _playType = type; }
    void Play(std::function<void()> onComplete = {});
    void Pause() { _playingSequence.Pause(); }
    void Complete(bool withCallbacks = true) { _playingSequence.Complete(withCallbacks); }
    void Rewind() { _playingSequence.Rewind(); }
    void TogglePause() { IsPlaying() ? _playingSequence.Pause() : _playingSequence.Resume(); }
    bool IsPlaying() const { return _playingSequence.IsPlaying(); }
    bool IsPaused() const { return _playingSequence.IsAlive() && !IsPlaying(); }
    /// Sets all values to those with which the steps begin.
    void ResetToInitialState();

  protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override { _playingSequence.Kill(); }

  private:
    void Autoplay();
    engine::Sequence GenerateSequence();
    AutoplayType _autoplayMode;
    PlayType _playType = PlayType::Forward;
    engine::TweenHandle _playingSequence;
    std::function<void()> _onComplete;
};

/// Starts or rewinds another player.
TweenAnimation ManualTweenControl(engine::Ref<TweenPlayer> target, bool from, bool to, float duration = 0);

}  // namespace ui
