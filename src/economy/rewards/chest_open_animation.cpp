/*
 * Runs one sequence on a prize: it swells and tilts, shakes, springs up and shrinks away, and
 * after a pause its rewards fade in. Play starts with Reset, so it may be called again in the
 * middle of a run.
 */
#include "economy/rewards/chest_open_animation.h"

namespace economy {

using namespace engine;

void PlayerProfileRewardChestOpenAnimation::Play(std::function<void()> onRewardsReady,
                                                 std::function<void()> onComplete) {
    constexpr int Vibrations = 18;
    const float whole = _openAnimationDuration;
    // `part` is a share of the whole time: 0.16 of 0.55 seconds is 0.088. The four steps add up to
    // 1 (0.16 + 0.42 + 0.18 + 0.24); the pause and the rewards come on top.
    const auto grow = [&](float scale, float part, EaseKind ease) {
        return std::move(ScaleTo(_chest, scale, part * whole).SetEase(ease));
    };
    const auto turn = [&](float degrees, float part) {
        return std::move(RotateTo(_chest, degrees, part * whole).SetEase(EaseKind::OutQuad));
    };
    Reset();
    Sequence opening;
    opening.Append(grow(1.08f, 0.16f, EaseKind::OutQuad)).Join(turn(-7, 0.16f));
    opening.Append(ShakePosition(_chest, 20, 0.42f * whole, Vibrations))
        .Join(PunchRotation(_chest, 14, 0.42f * whole, Vibrations));
    opening.Append(grow(_openScale, 0.18f, EaseKind::OutBack)).Join(turn(0, 0.18f));
    opening.Append(grow(0.05f, 0.24f, EaseKind::InBack))
        .Join(std::move(FadeTo(_chest, 0, 0.2f * whole).SetEase(EaseKind::OutQuad)));
    opening.AppendInterval(_delayBeforeRewards);
    if (onRewardsReady) opening.AppendCallback(std::move(onRewardsReady));
    if (_rewards) opening.Append(std::move(FadeTo(_rewards, 1, 0.26f * whole).SetEase(EaseKind::OutQuad)));
    if (onComplete) opening.OnComplete(std::move(onComplete));
    _openSequence = opening.Link(_chest).Play();
}

void PlayerProfileRewardChestOpenAnimation::Reset() {
    // Must come before Kill. It takes back the shaken position, which the lines below don't
    // restore.
    _openSequence.Rewind();
    _openSequence.Kill();
    if (_chest) {
        _chest->SetScale(1);
        _chest->SetRotation(0);
        _chest->SetAlpha(1);
    }
    if (_rewards) _rewards->SetAlpha(0);
}

}  // namespace economy
