#include "core/tutorials/soft_tutor_plus_wrapper.h"

#include <glm/geometric.hpp>

#include "board/sticker.h"
#include "engine/particles.h"
#include "engine/visuals.h"

namespace core {

using namespace engine;

namespace {

constexpr float MoveInDuration = 0.46f, ReturnDuration = 0.58f;
constexpr float ScaleUpDuration = 0.38f, ScaleDownDuration = 0.66f, RestDuration = 0.22f;
constexpr int LoopCount = 30, AnimationOrderDelta = 5;
constexpr float Lean = 0.16f, Swell = 0.14f;
constexpr Effect Glow{Effect::Kind::Glow, Color::Hex(0xffc400), 0.2f};
constexpr float SparksASecond = 14;

ParticleStyle Sparks() {
    return {.sprites = {Sprites::Get("sparkle")},
            .colors = {Color::Hex(0xffe58a), Color::Hex(0xfff7d6), Color::Hex(0xffc83d)},
            .lifetimeMin = 0.5f,
            .lifetimeMax = 0.9f,
            .speedMin = 0.15f,
            .speedMax = 0.6f,
            .sizeMin = 0.12f,
            .sizeMax = 0.3f,
            .radius = 0.55f};
}

}  // namespace

SoftTutorPlusWrapper& SoftTutorPlusWrapper::Create(Node& parent) {
    Node& node = parent.AddChild("PairHint");
    node.SetLayer(Layer::Board);
    auto& wrapper = node.Add<SoftTutorPlusWrapper>();
    for (auto& state : wrapper._pair) state.glow = node.AddChild("Glow").Add<Particles>(Sparks());
    return wrapper;
}

void SoftTutorPlusWrapper::StartAnimation(board::Sticker& first, board::Sticker& second) {
    Stop();
    _pair[0].sticker = first;
    _pair[1].sticker = second;
    for (auto& state : _pair) {
        Node& picture = state.sticker->MainSpriteView();
        state.sticker->AddOrderInLayer(AnimationOrderDelta);
        state.sticker->SetHighlight(Glow);
        state.glow->GetNode().SetWorldPosition(picture.WorldPosition());
        state.glow->Emit(SparksASecond);
    }
    Animate(_pair[0], _pair[1]);
    Animate(_pair[1], _pair[0]);
}

void SoftTutorPlusWrapper::Animate(AnimatedTargetState& state, const AnimatedTargetState& partner) {
    Node& picture = state.sticker->MainSpriteView();
    auto move = [&state](float from, float to, float duration) {
        return Number(from, to, duration, [&state](float progress) { state.moveProgress = progress; })
            .SetEase(EaseKind::InOutSine);
    };
    state.tween =
        Sequence()
            .Append(move(0, 1, MoveInDuration))
            .Join(ScaleTo(picture, 1 + Swell, ScaleUpDuration).SetEase(EaseKind::OutCubic))
            .Append(move(1, 0, ReturnDuration))
            .Join(ScaleTo(picture, 1, ScaleDownDuration).SetEase(EaseKind::InOutSine))
            .AppendInterval(RestDuration)
            .SetLoops(LoopCount)
            .OnUpdate([this, &state, &partner] { Lean(state, partner); })
            .OnKill([this, &state] { Restore(state); })
            // A sticker that leaves the board is switched off before it is cleaned for its next use.
            .Link(picture, true)
            .Play();
}

void SoftTutorPlusWrapper::Lean(AnimatedTargetState& state, const AnimatedTargetState& partner) {
    if (!state.sticker || !partner.sticker) return Stop();
    Node& picture = state.sticker->MainSpriteView();
    const Vec2 away = partner.sticker->GetNode().WorldPosition() - state.sticker->GetNode().WorldPosition();
    const float distance = glm::length(away);
    const Vec2 direction = distance > 0.00001f ? away / distance : Vec2(0);
    const Vec2 rest = picture.Parent()->WorldPosition();
    picture.SetWorldPosition(rest + direction * (core::Lean * state.moveProgress));
    // The shadow moves along, or it would show as a dark strip in the glow.
    Node& shadow = state.sticker->ShadowSpriteView();
    shadow.SetPosition(picture.Position());
    shadow.SetScale(picture.Scale());
    state.glow->GetNode().SetWorldPosition(picture.WorldPosition());
}

void SoftTutorPlusWrapper::Restore(AnimatedTargetState& state) {
    state.glow->Stop();
    Ref<board::Sticker> sticker = std::exchange(state.sticker, nullptr);
    if (!sticker) return;
    sticker->RestPicture();
    sticker->AddOrderInLayer(-AnimationOrderDelta);
    // A sticker that was picked up meanwhile has another rim by now, and keeps it.
    if (sticker->MainPicture().GetEffect().color == Glow.color) sticker->SetGlow(false);
}

void SoftTutorPlusWrapper::Stop() {
    for (auto& state : _pair) state.tween.Kill();
}

}  // namespace core
