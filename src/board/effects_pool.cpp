/*
 * Plays short effects on the board from pools of ready nodes. Spawn takes a particle node, adjusts
 * its style, places it and starts a burst; when the particles are gone, OnFrame ends the play and
 * the callback switches the node off and gives it back. A splash goes the same round, but follows
 * a picture each frame and ends when its gleam has passed or the picture is gone. Idle effects and
 * looping splashes aren't pooled: they hang below the node they adorn.
 */
#include "board/effects_pool.h"

#include <glm/geometric.hpp>
#include <utility>

#include "engine/drawing_order.h"
#include "engine/tween.h"
#include "frame/data_extensions.h"
#include "frame/math_utils.h"

namespace board {

using namespace engine;

namespace {

constexpr Color Gold = Color::Hex(0xffc83d), Cream = Color::Hex(0xfff3c4), Coral = Color::Hex(0xff8a75),
                Mint = Color::Hex(0x7ee0cf), Lilac = Color::Hex(0xb79cf0);

ParticleStyle Sparkle() {
    return {.sprites = {Sprites::Get("sparkle")},
            .colors = {Gold, Cream, White},
            .lifetimeMin = 0.35f,
            .lifetimeMax = 0.7f,
            .speedMin = 2.2f,
            .speedMax = 5.5f,
            .sizeMin = 0.2f,
            .sizeMax = 0.46f,
            .drag = 5,
            .radius = 0.25f};
}

ParticleStyle Confetti() {
    // Starts from Sparkle, and LittleCopies starts from here, so a change to Sparkle reaches both
    // unless they set the field themselves.
    ParticleStyle style = Sparkle();
    style.colors = {Gold, Coral, Mint, Lilac, White};
    style.lifetimeMin = 0.5f;
    style.lifetimeMax = 0.9f;
    style.drag = 3;
    style.gravity = {0, -4};
    return style;
}

/// Their picture is that of the completed sticker, set when the effect is played.
ParticleStyle LittleCopies() {
    ParticleStyle style = Confetti();
    // White in place of Confetti's colours, so that the copies keep the look of the sticker.
    style.colors = {White};
    style.sizeMin = 0.3f;
    style.sizeMax = 0.6f;
    style.speedMin = 2;
    return style;
}

/// Drops in the fruit's colour; the larger the fruit, the farther they fly.
ParticleStyle Juice() {
    // Colours, radius, sizes and speeds are left out, because SpawnMergeEffectWithBounds works
    // them out for each merge.
    return {.sprites = {Sprites::Get("circle"), Sprites::Get("drop")},
            .lifetimeMin = 0.3f,
            .lifetimeMax = 0.6f,
            .gravity = {0, -5},
            .drag = 4};
}

ParticleStyle Flash() {
    return {.sprites = {Sprites::Get("glow")},
            .lifetimeMin = 0.3f,
            .lifetimeMax = 0.3f,
            .speedMin = 0,
            .speedMax = 0,
            .endSize = 1.4f};
}

ParticleStyle Bubbles() {
    return {.sprites = {Sprites::Get("bubble")},
            .lifetimeMin = 0.5f,
            .lifetimeMax = 0.9f,
            .speedMin = 0.3f,
            .speedMax = 1,
            .sizeMin = 0.1f,
            .sizeMax = 0.24f,
            .endSize = 1,
            .gravity = {0, 2}};
}

Node& AddGleam(Node& parent) {
    Node& gleam = parent.AddChild("Gleam");
    gleam.SetRotation(-45);
    gleam.Add<Picture>(Sprites::Get("glow"));
    return gleam;
}

/// Moves the gleam over a picture with these bounds, from beyond the lower left corner to beyond the upper
/// right one.
Tween Sweep(Node& gleam, const Box& bounds) {
    constexpr float Duration = 0.45f;
    constexpr Vec2 Shape{1.6f, 0.35f};  // a broad band across its way
    const float length = glm::length(bounds.Size());
    gleam.SetScale(Shape * frame::MathUtils::CalculateScale(*gleam.Get<Picture>()->GetSprite(), length));
    // The way goes one whole diagonal to each side of the centre, twice as far as the corner. A
    // box of 3 by 4 has a diagonal of 5: the gleam starts about 3.54 to the left and 3.54 below,
    // while the corner lies only 1.5 and 2 away.
    const Vec2 reach = Vec2(0.7071f, 0.7071f) * length;
    gleam.SetPosition(bounds.Center() - reach);
    return std::move(MoveTo(gleam, bounds.Center() + reach, Duration).SetEase(EaseKind::InOutSine));
}

/// Sparks that rise out of a sticker for as long as it lies there.
Node& AddIdleEffect(Node& parent, Vec2 localPosition, const std::vector<Color>& colors) {
    Node& node = parent.AddChild("Idle");
    node.SetPosition(localPosition);
    auto& particles = node.Add<Particles>(ParticleStyle{.sprites = {Sprites::Get("sparkle")},
                                                        .colors = colors,
                                                        .lifetimeMin = 0.6f,
                                                        .lifetimeMax = 1.1f,
                                                        .speedMin = 0.1f,
                                                        .speedMax = 0.3f,
                                                        .sizeMin = 0.1f,
                                                        .sizeMax = 0.25f,
                                                        .radius = 0.5f});
    particles.Emit(4);
    return node;
}

ObjectPool<PoollableParticleSystem> MakePool(Node& container, int size, ParticleStyle style, int count) {
    // The style is copied into the maker, so nodes can still be made after the caller's style is
    // gone. They begin inactive, as they are when they come back from a play.
    return ObjectPool<PoollableParticleSystem>(
        {size, container, [style, count](Node& parent) -> PoollableParticleSystem& {
             Node& node = parent.AddChild("Particles", false);
             node.Add<Particles>(style);
             return node.Add<PoollableParticleSystem>(count);
         }});
}

}  // namespace

void PoollableParticleSystem::Play(std::function<void()> endCallback, int count) {
    _endCallback = std::move(endCallback);
    // A count of 0 or less stands for the pool's own count. So a fruit with a radius below 0.01,
    // whose drops round down to 0, still gets the usual 16.
    Particles().Burst(count > 0 ? count : _count);
}

void PoollableParticleSystem::OnFrame() {
    if (!Particles().IsPlaying()) End();
}

void PoollableParticleSystem::End() {
    // The callback is cleared before it is called: it gives the effect back to the pool, and a new
    // play may then set its own. It also keeps later frames from ending the same play twice.
    if (auto callback = std::exchange(_endCallback, nullptr)) callback();
}

SplashEffect& SplashEffect::Create(Node& parent) {
    Node& node = parent.AddChild("Splash", false);
    auto& effect = node.Add<SplashEffect>();
    effect._splash = AddGleam(node);
    return effect;
}

void SplashEffect::Attach(Picture& target, std::function<void()> endCallback) {
    _target = target;
    _endCallback = std::move(endCallback);
    Node& node = GetNode();
    // A pooled splash still has the mask of its last picture.
    if (auto* mask = node.Get<Mask>()) node.Remove(*mask);
    node.Add<Mask>(target.GetSprite());
    node.SetLayer(DrawnLayer(target.GetNode()));
    Synchronise();
    Sweep(*_splash, target.Bounds()).OnComplete([this] { End(); }).Play();
}

void SplashEffect::OnLateFrame() {
    if (!_endCallback) return;
    if (_target && _target->IsRunning())
        Synchronise();
    else
        End();
}

// The splash isn't a child of its target, so place, rotation and scale are copied; only then do
// the target's own bounds fit as the gleam's path.
void SplashEffect::Synchronise() {
    const Node& target = _target->GetNode();
    GetNode().SetWorldPosition(target.WorldPosition());
    GetNode().SetRotation(target.WorldRotation());
    frame::SetLossyScale(GetNode(), target.WorldScale());
}

void SplashEffect::End() {
    _target = nullptr;
    if (auto callback = std::exchange(_endCallback, nullptr)) {
        // When the picture goes first, the sweep is still running; left alone, its OnComplete
        // would end the splash's next play too early.
        KillTweens(_splash.Get());
        callback();
    }
}

void EffectsPool::OnCreated() {
    Node& container = GetNode();
    _mergeEffectPool = MakePool(container, 4, Confetti(), 14);
    _openBubbleEffectPool = MakePool(container, 1, Sparkle(), 16);
    _newMergeEffectPool = MakePool(container, 3, Sparkle(), 12);
    _fullMergeEffectPool = MakePool(container, 1, LittleCopies(), 12);
    _juicePool = MakePool(container, 3, Juice(), 16);
    _flashPool = MakePool(container, 3, Flash(), 1);
    _bubblesPool = MakePool(container, 3, Bubbles(), 6);
    _splashEffectPool = ObjectPool<SplashEffect>(
        {2, container, [](Node& parent) -> SplashEffect& { return SplashEffect::Create(parent); }});
}

void EffectsPool::Spawn(Pool& pool, Vec2 worldPosition, const Change& change, int count) {
    PoollableParticleSystem* effect = pool.GetElement();
    if (change) {
        // The style is that of the effect's last use, not the one the pool began with, so the
        // change must set each field that varies between uses.
        ParticleStyle style = effect->Particles().Style();
        change(style);
        effect->Particles().SetStyle(std::move(style));
    }
    effect->GetNode().SetWorldPosition(worldPosition);
    effect->GetNode().SetActive(true);
    effect->Play(
        [&pool, effect] {
            effect->GetNode().SetActive(false);
            pool.ReturnElementToPool(*effect);
        },
        count);
}

void EffectsPool::SpawnFullMergeEffect(Vec2 worldPosition, const Picture& picture) {
    Spawn(_fullMergeEffectPool, worldPosition,
          [&](ParticleStyle& style) { style.sprites = {picture.GetSprite()}; });
}

void EffectsPool::SpawnMergeEffectWithBounds(Vec2 worldPosition, float worldSize, Color color) {
    constexpr float DropsForRadiusOne = 100;
    // For a size of 2 the radius is 1: 100 drops at speeds from 2.5 to 6, and a flash 3 wide.
    const float radius = worldSize / 2;
    Spawn(_flashPool, worldPosition, [&](ParticleStyle& style) {
        style.colors = {Lerp(color, White, 0.6f).WithAlpha(0.8f)};
        style.sizeMin = style.sizeMax = worldSize * 1.5f;
    });
    Spawn(
        _juicePool, worldPosition,
        [&](ParticleStyle& style) {
            style.colors = {color, color, Lerp(color, White, 0.5f)};
            style.radius = radius;
            style.speedMin = 0.5f + worldSize;
            style.speedMax = 1 + worldSize * 2.5f;
            style.sizeMin = 0.05f + worldSize * 0.02f;
            style.sizeMax = 0.1f + worldSize * 0.06f;
        },
        int(radius * DropsForRadiusOne));
    Spawn(_bubblesPool, worldPosition, [&](ParticleStyle& style) { style.radius = radius; });
}

void EffectsPool::SpawnNewMergeEffect(Vec2 worldPosition, Picture& picture) {
    ShowSplashEffect(picture);
    Spawn(_newMergeEffectPool, worldPosition);
}

void EffectsPool::ShowSplashEffect(Picture& picture) {
    if (!picture.GetSprite()) return;
    SplashEffect* splash = _splashEffectPool.GetElement();
    splash->GetNode().SetActive(true);
    splash->Attach(picture, [this, splash] {
        splash->GetNode().SetActive(false);
        _splashEffectPool.ReturnElementToPool(*splash);
    });
}

Node& EffectsPool::SpawnBubbleIdleEffect(Vec2 localPosition, Node& parent) {
    return AddIdleEffect(parent, localPosition, {White, Mint});
}

Node& EffectsPool::SpawnMaxStageIdleEffect(Vec2 localPosition, Node& parent) {
    return AddIdleEffect(parent, localPosition, {Gold, Cream});
}

void EffectsPool::AddSplash(Picture& picture) {
    constexpr float Pause = 2;
    Node& node = picture.GetNode();
    // Stages may be shown again and again on the same node; the child's name keeps a second loop
    // from being added.
    if (!picture.GetSprite() || node.Find("LoopingSplash")) return;
    Node& splash = node.AddChild("LoopingSplash");
    splash.Add<Mask>(picture.GetSprite());
    // A round takes 0.45 + 2 = 2.45 s and repeats without end, so Link ties it to the life of the
    // splash. Being a child of the picture, the splash follows it without Synchronise.
    Sequence()
        .Append(Sweep(AddGleam(splash), picture.Bounds()))
        .AppendInterval(Pause)
        .SetLoops(-1)
        .Link(splash)
        .Play();
}

}  // namespace board
