/*
 * Turns a board sticker into a fruit that hangs, falls, merges on contact and then grows. MakeKind
 * hands the board a set of callbacks, which find the component on the sticker's node through Of. A
 * fruit is held by Pick and freed by Drop; a touch then leads to Touch, which moves the fruit and
 * asks the sticker to merge, and Grow plays the merge animation. The dropped, growing and still
 * flags decide together whether it may merge, and the last two also decide when physics moves it
 * again after growth.
 */
#include "minigame/fruit.h"

#include <algorithm>

#include "board/board.h"
#include "board/effects_pool.h"
#include "engine/physics.h"
#include "engine/time.h"
#include "minigame/glass_box.h"

namespace minigame {

using namespace engine;

namespace {

/// Fruits fall fast, so that the player doesn't wait for them to land.
constexpr float Weight = 1.8f;
constexpr Vec2 DropVelocity{0, -2};
constexpr float MergedScale = 0.5f, GrowSeconds = 0.1f;
constexpr engine::Color Warning = engine::Color::Hex(0xff7a6a);
constexpr float BlinkSeconds = 0.25f;

}  // namespace

board::StickerKind CollisionMergeSticker::MakeKind(const FallStickers& looks) {
    // One copy of the looks is shared by the callbacks and the fruits they build, so the caller's
    // object needn't outlive this call.
    auto shared = std::make_shared<const FallStickers>(looks);
    return {
        .Name = "CollisionMergeSticker",
        .IsReshapedByStage = true,
        .Friction = 0.35f,
        .Bounce = 0.18f,
        .AngularDamping = 0.6f,
        .Build =
            [shared](board::Sticker& fruit) {
                fruit.GetNode().Add<CollisionMergeSticker>(fruit, shared);
                fruit.Body().SetGravityScale(Weight);
            },
        .StageShown =
            [shared](board::Sticker& fruit) {
                fruit.SetTargetWorldSize(shared->SizeOf(fruit.CurrentStageIndex()));
            },
        .IsCanDragAndDrop = [](const board::Sticker&) { return false; },
        .IsCanMerge =
            [](const board::Sticker& fruit, const board::Sticker& other) {
                // Both must be ready: a dropped fruit doesn't merge with one that is still growing
                // or hanging in the hand.
                return Of(fruit)->IsCanMerge() && Of(other)->IsCanMerge();
            },
        .PlayMergeAnimation = [](board::Sticker& fruit) { Of(fruit)->Grow(); },
        .SpawnParticle =
            [](board::Sticker& fruit) {
                fruit.GetNode().GetInParents<board::Board>()->Effects().SpawnMergeEffectWithBounds(
                    fruit.GetNode().WorldPosition(), fruit.TargetWorldSize(), Of(fruit)->Color());
            },
        .SpawnFullMergeParticle = [](board::Sticker&) {},
        .Reset = [](board::Sticker& fruit) { Of(fruit)->Reset(); },
        .HandleUniquesSaves =
            [](board::Sticker& fruit, const std::string&) {
                // A restored fruit doesn't go through Drop. Without this flag it would lie in the
                // box and never merge.
                Of(fruit)->_isDropped = true;
                // The fruit may have been stored while it grew.
                fruit.GetNode().SetScale(1);
            },
    };
}

void CollisionMergeSticker::OnCreated() {
    Keep(_sticker.Body().Touching.Subscribe([this](Body& other) { Touch(other); }));
}

void CollisionMergeSticker::OnFrame() {
    _availableTimer.Tick(Time::Delta());
}

void CollisionMergeSticker::Pick() {
    // Drop takes back exactly this one step, so the two calls must come in pairs or the drawing
    // order drifts.
    _sticker.AddOrderInLayer(1);
    _sticker.SetActiveCollider(false);
    _sticker.SetPhysicsActiveState(false);
}

void CollisionMergeSticker::Drop() {
    _sticker.AddOrderInLayer(-1);
    _sticker.SetActiveCollider(true);
    _sticker.SetPhysicsActiveState(true);
    _sticker.Body().SetVelocity(DropVelocity);
    _isDropped = true;
    _availableTimer.Restart();
}

void CollisionMergeSticker::Touch(Body& other) {
    auto* partner = other.GetNode().Get<board::Sticker>();
    // Walls and floor carry no sticker, so touching them ends here.
    if (!partner || !_sticker.IsCanMerge(*partner)) return;
    // The merged fruit begins between the two, as far as it has room there.
    const engine::Box& box = BoxWrapper::Inside;
    // The room needed is that of the next stage, not of the two that merge. With a left wall at -3
    // and a half size of 0.5, a middle of -2.8 moves to -2.5. The height is limited only from
    // below. The clamp needs a box at least as wide as the merged fruit.
    const float half = SizeOf(_sticker.CurrentStageIndex() + 1) / 2;
    const Vec2 middle = (_sticker.GetNode().Position() + partner->GetNode().Position()) * 0.5f;
    _sticker.GetNode().SetPosition(
        {std::clamp(middle.x, box.min.x + half, box.max.x - half), std::max(middle.y, box.min.y + half)});
    _sticker.TryMerge(*partner);
}

void CollisionMergeSticker::Grow() {
    Node& node = _sticker.GetNode();
    _isGrowing = true;
    _sticker.ResetVelocity();
    _sticker.SetPhysicsActiveState(false);
    // An older tween on this node would pull at the same scale as the growth below.
    KillTweens(&node);
    node.SetScale(MergedScale);
    // The node grows from 0.5 to 1 in 0.1 seconds while its picture waits just as long, so the
    // wobble starts on a fruit of full size.
    FruitScale(_sticker.MainSpriteView(), 1, GrowSeconds);
    ScaleTo(node, 1, GrowSeconds)
        .SetEase(EaseKind::OutSine)
        .OnKill([self = Ref(this)] {
            // The fruit may be gone by the time the tween ends.
            if (!self) return;
            self->_isGrowing = false;
            // A run lost during the growth has set _isStill, and then physics stays off.
            self->_sticker.SetPhysicsActiveState(!self->_isStill);
        })
        .Play();
}

void CollisionMergeSticker::SetStill(bool isStill) {
    _isStill = isStill;
    // During growth only the flag is stored; the end of the growth reads it.
    if (!_isGrowing) _sticker.SetPhysicsActiveState(!isStill);
}

void CollisionMergeSticker::TrySetBlinkingState(bool isBlinking) {
    // Only a change gets past this line. Otherwise the calls of each frame would restart the
    // blinking before it could be seen.
    if (std::exchange(_isBlinking, isBlinking) == isBlinking) return;
    Picture& picture = _sticker.MainPicture();
    _blinking.Kill();
    // The blinking may have been stopped halfway, so the tint is taken off by hand.
    picture.SetColor(White);
    if (!isBlinking) return;
    Node& view = _sticker.MainSpriteView();
    _blinking = Sequence()
                    .Append(ColorTo(view, Warning, BlinkSeconds).SetEase(EaseKind::InOutSine))
                    .Append(ColorTo(view, White, BlinkSeconds).SetEase(EaseKind::InOutSine))
                    .SetLoops(-1)
                    .Play();
}

void CollisionMergeSticker::Reset() {
    TrySetBlinkingState(false);
    _availableTimer.Break();
    _isDropped = _isStill = false;
    _sticker.GetNode().SetRotation(0);
}

// At scale 1 the picture goes to 1.05 by 0.95, then to 0.95 by 1.05, and back to 1, in half a
// second after the delay.
void FruitScale(Node& view, float scale, float delay) {
    Sequence()
        .AppendInterval(delay)
        .Append(ScaleTo(view, Vec2(1.05f, 0.95f) * scale, 0.15f))
        .Append(ScaleTo(view, Vec2(0.95f, 1.05f) * scale, 0.2f))
        .Append(ScaleTo(view, scale, 0.15f))
        .Link(view)
        .Play();
}

}  // namespace minigame
