/*
 * Builds one engine sequence from the enabled steps, puts a start and a finish callback around
 * them, and keeps the handle through which component events can later stop it.
 */
#include "ui/tween_player.h"

namespace ui {

void TweenPlayer::Play(std::function<void()> onComplete) {
    _playingSequence.Kill();
    _onComplete = std::move(onComplete);
    auto sequence = GenerateSequence();
    _playingSequence = sequence.Play();
    if (_playType == PlayType::Backward) _playingSequence.PlayBackwards();
}

engine::Sequence TweenPlayer::GenerateSequence() {
    auto start = [this] { OnStartEvent.Raise(); };
    auto finished = [this] {
        // Copied first, since a listener of the event may call Play, which replaces _onComplete.
        auto onComplete = _onComplete;
        OnFinishedEvent.Raise();
        if (onComplete) onComplete();
    };
    bool isForward = _playType == PlayType::Forward;
    engine::Sequence sequence;
    // A backward play runs from the end, so finish goes first and start last.
    isForward ? sequence.AppendCallback(start) : sequence.AppendCallback(finished);
    for (const auto& step : AnimationSteps) {
        // A step that joins after a skipped one joins the last enabled step before it.
        if (!step.enabled) continue;
        step.sequenceType == SequenceType::Join ? sequence.Join(step.GetTweenAnimation())
                                                : sequence.Append(step.GetTweenAnimation());
    }
    isForward ? sequence.AppendCallback(finished) : sequence.AppendCallback(start);
    sequence.SetTarget(this).Link(GetNode()).OnUpdate([this] { OnProgressEvent.Raise(); });
    return sequence;
}

void TweenPlayer::ResetToInitialState() {
    // Last to first, so that the earliest step wins a shared property: for scale 0 to 1, then 1 to
    // 0.5, this writes 1, then 0.
    for (size_t i = AnimationSteps.size(); i-- > 0;)
        if (AnimationSteps[i].Interpolate) AnimationSteps[i].Interpolate(0);
}

void TweenPlayer::Autoplay() {
    Play();
    if (startPaused) Pause();
}

void TweenPlayer::OnCreated() {
    if (_autoplayMode == AutoplayType::WhenCreated) Autoplay();
}

void TweenPlayer::OnEnabled() {
    if (_autoplayMode == AutoplayType::WhenEnabled) Autoplay();
}

void TweenPlayer::OnDisabled() {
    if (_autoplayMode != AutoplayType::WhenEnabled || !_playingSequence.IsAlive()) return;
    _playingSequence.Kill();
    ResetToInitialState();
}

TweenAnimation ManualTweenControl(engine::Ref<TweenPlayer> target, bool from, bool to, float duration) {
    return Switch(from, to, duration, [target](bool isPlaying) {
        // A player already in the wanted state is left alone, so a repeated call does not restart
        // it.
        if (!target || target->IsPlaying() == isPlaying) return;
        isPlaying ? target->Play() : target->Rewind();
    });
}

}  // namespace ui
