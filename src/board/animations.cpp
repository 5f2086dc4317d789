/*
 * Animates the stickers of the board with tweens. Picking, dropping, merging, landing and hovering
 * change the sticker's pictures, while flights and swaps move its own node, with physics switched
 * off by Lifted and a blocker on the landing place. Flights towards the interface use a copy from
 * MakeCopy, so the sticker itself stays untouched. Changes to the drawing order are added and
 * later taken back by the same amount, so PickAnimation has to be followed by DropAnimation.
 */
#include "board/animations.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <memory>
#include <utility>

#include "board/effects_pool.h"
#include "board/groups.h"
#include "board/sticker.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/visuals.h"
#include "frame/all_services.h"
#include "frame/audio_service.h"
#include "frame/math_utils.h"

namespace board {

using namespace engine;

namespace {

// These are amounts added to the current order and not absolute values. Whatever adds one must
// subtract the same one exactly once.
constexpr int HeldOrder = 2, FlyingOrder = 3;
constexpr Effect LiftedShadow{Effect::Kind::Glow, Color::Hex(0x3a2a55, 0.8f), 0.15f};

/// How much of the world's upward direction lies along each of the sticker's own two axes.
Vec2 UpAxis(const Sticker& sticker) {
    const float angle = glm::radians(sticker.GetNode().WorldRotation());
    // An upright sticker gives (0, 1), and one turned by 90 degrees gives (1, 0), as its own x
    // axis is then vertical. The sign is dropped because a scale needs only the amount.
    return glm::abs(Vec2(std::sin(angle), std::cos(angle)));
}

Node& AddBlocker(Node& parent, Vec2 position, const Shape& shape) {
    Node& blocker = parent.AddChild("Blocker");
    // Placed before the body is added, so that the body starts at the right spot. The blocker
    // stays until somebody destroys it; here that is Lifted::GiveBack.
    blocker.SetWorldPosition(position);
    blocker.Add<Body>(Body::Options{.kind = BodyKind::Static, .shape = shape, .group = Groups::Blockers});
    return blocker;
}

/// Keeps all forces off a flying sticker, and its landing place free with a blocker, until GiveBack is
/// called.
class Lifted {
  public:
    Lifted(Sticker& sticker, Node& blocker) : _sticker(sticker), _blocker(blocker) {
        sticker.SetActiveCollider(false);
        sticker.SetPhysicsActiveState(false);
        sticker.AddOrderInLayer(FlyingOrder);
    }
    // May be called more than once, as FlyToTop does on completion and on kill. Clearing the
    // sticker at the end makes sure that the order is taken back only once. Either reference may
    // be empty by then if its object is gone.
    void GiveBack() {
        if (_blocker) _blocker->Destroy();
        if (!_sticker) return;
        _sticker->SetActiveCollider(true);
        _sticker->SetPhysicsActiveState(true);
        // The sticker starts from rest at its new place, without the speed it had before the
        // flight.
        _sticker->ResetVelocity();
        _sticker->AddOrderInLayer(-FlyingOrder);
        // A flight that was cut short may have left the sticker partly grown.
        _sticker->View().SetScale(_sticker->BaseViewScale());
        _sticker = nullptr;
    }

  private:
    Ref<Sticker> _sticker;
    Ref<Node> _blocker;
};

}  // namespace

void CoreLevelAnimations::PickAnimation(Sticker& sticker) {
    Node& main = sticker.MainSpriteView();
    // Killing an unfinished drop runs its OnKill, which resets the layer and the order. It
    // therefore has to come before both are set below.
    KillTweens(&main);
    sticker.AddOrderInLayer(HeldOrder);
    // Above the interface too: a sticker may be carried over a button.
    main.SetLayer(Layer::PopUps);
    sticker.SetHighlight(LiftedShadow);
    // First stretches the picture along the world's upward direction, then settles at the even
    // holding scale. With a squash of 0.1 and a holding scale of 1.2, an upright sticker goes to
    // (1.2, 1.3) and then to 1.2.
    Sequence()
        .Append(ScaleTo(main, UpAxis(sticker) * _motion.peakSquashMultiplier + _motion.holdScaleMultiplier,
                        _motion.overshootDuration)
                    .SetEase(EaseKind::OutQuad))
        .Append(
            ScaleTo(main, _motion.holdScaleMultiplier, _motion.settleDuration).SetEase(EaseKind::InOutSine))
        .Link(main, true)
        .Play();
}

void CoreLevelAnimations::DropAnimation(Sticker& sticker) {
    Node& main = sticker.MainSpriteView();
    // After a short tap the sticker is still being picked up.
    KillTweens(&main);
    sticker.SetGlow(false);
    ScaleTo(main, 1, _motion.dropDuration).SetEase(EaseKind::OutQuad).Link(main, true).Play();
    // The picture may have been carried away from the sticker's node, so it slides back to the
    // node's centre. Layer and order are given back in OnKill and not on completion, so that a new
    // pick during the return restores them too.
    MoveTo(main, Vec2(0), _motion.stickerReturnDuration)
        .SetEase(_motion.stickerReturnEase)
        .Link(main, true)
        .OnKill([sticker = Ref<Sticker>(sticker)] {
            if (!sticker) return;
            sticker->MainSpriteView().SetLayer(Layer::Inherit);
            sticker->AddOrderInLayer(-HeldOrder);
        })
        .Play();
}

void CoreLevelAnimations::MergeAnimation(Sticker& sticker) {
    // A sticker below its neighbours would swell unseen.
    sticker.AddOrderInLayer(HeldOrder);
    // The sticker may be destroyed before the pop ends, hence the reference that is tested in the
    // callback.
    PlayPopAnimation(sticker.MainSpriteView(), _motion.mergeScalePercent, [sticker = Ref<Sticker>(sticker)] {
        if (sticker) sticker->AddOrderInLayer(-HeldOrder);
    });
    PlayPopAnimation(sticker.ShadowSpriteView(), _motion.mergeScalePercent);
}

// Swells and shrinks back, each in half of the merge duration. Despite its name, scalePercent is a
// plain factor: 1.2 means a fifth larger. The end scale is 1 whatever it was before, so this suits
// nodes that rest at 1.
void CoreLevelAnimations::PlayPopAnimation(Node& node, float scalePercent, std::function<void()> onEnd) {
    const float half = _motion.mergeDuration * 0.5f;
    Sequence()
        .Append(ScaleTo(node, scalePercent, half).SetEase(EaseKind::OutQuad))
        .Append(ScaleTo(node, 1, half).SetEase(EaseKind::OutQuad))
        .OnKill(std::move(onEnd))
        .Link(node)
        .Play();
}

void CoreLevelAnimations::FallAnimation(Sticker& sticker) {
    // A squash of -0.1 gives an upright sticker the scale (1, 0.9), and (0.9, 1) when it lies on
    // its side. It is thus flattened vertically at both rotations. The shadow gets the same scales
    // to keep fitting the picture.
    const Vec2 flat = UpAxis(sticker) * _motion.fallSquashMultiplier + 1.0f;
    for (Node* node : {&sticker.MainSpriteView(), &sticker.ShadowSpriteView()})
        Sequence()
            .Append(ScaleTo(node, flat, _motion.fallOvershootDuration).SetEase(EaseKind::OutQuad))
            .Append(ScaleTo(node, 1, _motion.fallSettleDuration).SetEase(EaseKind::InOutSine))
            .Link(node, true)
            .Play();
}

void CoreLevelAnimations::HandleStickersHover(const Sticker& picked, const std::vector<Sticker*>& stickers) {
    // Measured from the picture and not from the node, because the picture is what moves with the
    // finger.
    const Vec2 place = picked.MainSpriteView().WorldPosition();
    const float reach = picked.TargetWorldSize() * 0.5f;
    for (Sticker* sticker : stickers) {
        if (sticker == &picked) continue;
        const float distance = glm::distance(place, sticker->GetNode().WorldPosition());
        // Closeness runs from 1 at the centre of the picked sticker to 0 at the edge of its reach.
        if (distance <= reach) SetHovered(*sticker, 1 - distance / reach);
    }
    for (HoverState& state : _hoverStates)
        if (state.sticker && glm::distance(place, state.sticker->GetNode().WorldPosition()) > reach)
            EndHover(state);
}

void CoreLevelAnimations::SetHovered(Sticker& sticker, float closeness) {
    auto state = std::ranges::find_if(_hoverStates, [&](auto& other) { return other.sticker == &sticker; });
    if (state == _hoverStates.end()) state = _hoverStates.insert(state, {sticker});
    state->isHovered = true;
    // The tweens of an earlier EndHover would otherwise go on pulling the scale back to 1.
    state->main.Kill();
    state->shadow.Kill();
    // With a hover scale of 1.2 and a closeness of 0.75 the scale is 1.15.
    const float scale = 1 + (_motion.hoverScale - 1) * closeness;
    sticker.MainSpriteView().SetScale(scale);
    sticker.ShadowSpriteView().SetScale(scale);
}

void CoreLevelAnimations::EndHover(HoverState& state) {
    // Clearing the flag at once makes the way back start only once, although HandleStickersHover
    // comes here again on each call while the sticker is out of reach.
    if (!state.sticker || !std::exchange(state.isHovered, false)) return;
    auto back = [&](Node& node) {
        return ScaleTo(node, 1, _motion.hoverDuration).SetEase(EaseKind::OutQuad).Link(node, true).Play();
    };
    state.main = back(state.sticker->MainSpriteView());
    state.shadow = back(state.sticker->ShadowSpriteView());
}

void CoreLevelAnimations::ResetHover() {
    for (HoverState& state : _hoverStates) EndHover(state);
    _hoverStates.clear();
}

void CoreLevelAnimations::FlyToTop(Sticker& sticker, Vec2 mergePosition, Vec2 spawnPosition,
                                   std::function<void()> onComplete) {
    frame::PlaySound(frame::KindOfSound::BubbleFly);
    Node& root = sticker.GetNode();
    // The blocker has the sticker's own shape, so it keeps free just the room that the sticker
    // will need.
    Node& blocker = AddBlocker(GetNode(), spawnPosition, sticker.Body().GetOptions().shape);
    auto lifted = std::make_shared<Lifted>(sticker, blocker);
    // Moved only after Lifted has switched the collider and physics off, so the jump doesn't push
    // other stickers.
    root.SetWorldPosition(mergePosition);
    const float jump = Random::Shared().Range(_motion.minJump, _motion.maxJump);
    auto fly = [root = Ref<Node>(root), mergePosition, spawnPosition, jump](float t) {
        // A parabola that is 0 at both ends and reaches the full jump at t = 0.5, so the path
        // starts and lands exactly on its two positions.
        const Vec2 aside{4 * t * (1 - t) * jump, 0};
        if (root) root->SetWorldPosition(Lerp(mergePosition, spawnPosition, t) + aside);
    };
    // The sticker grows out of the merge within the first third of its flight.
    auto grow = [sticker = Ref<Sticker>(sticker)](float t) {
        // Starts at 0.3 of the normal size; at t = 1/6 it is 0.65, and from t = 1/3 on it is 1.
        const float grown = 0.3f + 0.7f * std::min(1.0f, t * 3);
        if (sticker) sticker->View().SetScale(sticker->BaseViewScale() * grown);
    };
    Sequence()
        .Append(Number(0, 1, _motion.bubbleFlyDuration, fly).SetEase(_motion.bubbleFlyEase))
        .Join(Number(0, 1, _motion.bubbleFlyDuration, grow).SetEase(EaseKind::Linear))
        .OnComplete([lifted, onComplete] {
            // The sticker is back under physics before the caller's function runs. The call in
            // OnKill covers a flight that is cut short, when that function isn't called.
            lifted->GiveBack();
            if (onComplete) onComplete();
        })
        .OnKill([lifted] { lifted->GiveBack(); })
        .Link(root, true)
        .Play();
}

Node& CoreLevelAnimations::MakeCopy(const Sticker& sticker, const Sprite& sprite) {
    Node& copy = GetNode().AddChild("FlySticker");
    copy.SetLayer(Layer::PopUps);
    copy.SetWorldPosition(sticker.GetNode().WorldPosition());
    // Scaled for this sprite to the sticker's world size, so an icon with other dimensions still
    // appears as large as the sticker.
    copy.SetScale(frame::MathUtils::CalculateScale(*sprite, sticker.TargetWorldSize()));
    copy.Add<Picture>(sprite);
    return copy;
}

void CoreLevelAnimations::FlySticker(const Sticker& sticker, Node& emitter, Node& preview,
                                     std::function<void()> callback) {
    const Sprite& sprite = sticker.MainPicture().GetSprite();
    if (!sprite) {
        // Without a picture there is nothing to fly, but the caller still gets its answer, at
        // once.
        if (callback) callback();
        return;
    }
    Node& copy = MakeCopy(sticker, sprite);
    _effects.ShowSplashEffect(*copy.Get<Picture>());
    Sequence()
        .Append(ScaleTo(copy, copy.Scale() * _motion.endScalePercent, _motion.flyDuration)
                    .SetEase(_motion.flyEase))
        .Join(MoveWorldTo(copy, emitter.WorldPosition(), _motion.flyDuration).SetEase(_motion.flyEase))
        .OnComplete([this, copy = Ref<Node>(copy), emitter = Ref<Node>(emitter), preview = Ref<Node>(preview),
                     callback] {
            if (copy) copy->Destroy();
            if (callback) callback();
            if (preview) PlayPopAnimation(*preview, _motion.emitterScalePercent);
            if (!emitter) return;
            // The emitter pops 0.05 seconds after the preview. It may vanish in between, so it is
            // tested again in the callback.
            Sequence()
                .AppendInterval(0.05f)
                .AppendCallback([this, emitter] {
                    if (emitter) PlayPopAnimation(*emitter, _motion.emitterScalePercent);
                })
                .SetUnscaled()
                .Link(GetNode())
                .Play();
        })
        .Link(GetNode())
        .Play();
}

TweenHandle CoreLevelAnimations::FlyDeliverySticker(const Sticker& sticker, const Sprite& icon,
                                                    std::vector<Vec2> points,
                                                    std::function<void()> onComplete) {
    Node& copy = MakeCopy(sticker, icon);
    copy.SetRotation(sticker.GetNode().WorldRotation());
    // InQuint keeps the copy near its full size for most of the flight and shrinks it towards the
    // end.
    ScaleTo(copy, 0, _motion.deliveryFlyDuration).SetEase(EaseKind::InQuint).Play();
    auto turn = [copy = Ref<Node>(copy), previous = copy.WorldPosition()]() mutable {
        const Vec2 way = copy->WorldPosition() - std::exchange(previous, copy->WorldPosition());
        // Without movement there is no direction to turn to.
        if (way == Vec2(0)) return;
        const float difference = glm::degrees(std::atan2(way.y, way.x)) - copy->Rotation();
        // Turns a fifth of the remaining angle on each update, the shorter way round. From 350
        // degrees to 10 the difference is -340, which becomes 20, so the copy turns by 4.
        copy->SetRotation(copy->Rotation() + std::remainder(difference, 360.0f) * 0.2f);
    };
    return MovePath(copy, std::move(points), _motion.deliveryFlyDuration)
        .SetEase(EaseKind::InOutSine)
        .OnUpdate(turn)
        .OnComplete([copy = Ref<Node>(copy), onComplete] {
            if (copy) copy->Destroy();
            if (onComplete) onComplete();
        })
        .Play();
}

void CoreLevelAnimations::SwapStickers(Sticker& first, Sticker& second) {
    // Both places are read before either sticker is set in motion, as each one needs the other's
    // old place.
    const Vec2 firstPlace = first.GetNode().WorldPosition(), secondPlace = second.GetNode().WorldPosition();
    MoveSticker(first, secondPlace);
    MoveSticker(second, firstPlace);
}

void CoreLevelAnimations::MoveSticker(Sticker& sticker, Vec2 place) {
    const float radius = _motion.swapRadiusMultiplier * sticker.TargetWorldSize() * 0.5f;
    Node& blocker = AddBlocker(GetNode(), place, Shape::Circle(radius));
    // Grows from nothing, so that neighbours are pushed aside gradually.
    blocker.SetScale(0);
    ScaleTo(blocker, 1, _motion.swapColliderScaleDuration).SetEase(EaseKind::Linear).Play();
    auto lifted = std::make_shared<Lifted>(sticker, blocker);
    // Removes any offset left from dragging, so that the picture travels together with its node.
    sticker.MainSpriteView().SetPosition(Vec2(0));
    MoveWorldTo(sticker.GetNode(), place, _motion.swapDuration)
        .SetEase(EaseKind::InOutSine)
        .OnKill([lifted] { lifted->GiveBack(); })
        .Link(sticker.GetNode(), true)
        .Play();
}

}  // namespace board
