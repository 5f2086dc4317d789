#pragma once

#include <functional>
#include <vector>

#include "engine/node.h"
#include "engine/sprite.h"
#include "engine/tween.h"

namespace board {

class EffectsPool;
class Sticker;

/// How the animations of a board feel. Times are in seconds.
struct BoardMotion {
    // A sticker is picked, held, dropped.
    float overshootDuration = 0.15f, peakSquashMultiplier = 0.3f, settleDuration = 0.15f;
    float holdScaleMultiplier = 1.15f, dropDuration = 0.2f, stickerReturnDuration = 1;
    /// Covers most of the way at once, so that the player doesn't wait for the sticker.
    engine::Ease stickerReturnEase = engine::EaseKind::OutExpo;
    // Merged.
    float mergeScalePercent = 1.2f, mergeDuration = 0.2f;
    // Landed.
    float fallOvershootDuration = 0.1f, fallSettleDuration = 0.1f, fallSquashMultiplier = -0.2f;
    // A sticker lies near the dragged one.
    float hoverScale = 1.1f, hoverDuration = 0.2f;
    // A collected sticker flies to its emitter.
    float flyDuration = 0.77f, endScalePercent = 0.17f, emitterScalePercent = 1.05f;
    engine::Ease flyEase{engine::EaseKind::InBack, 0.8f};
    // A sticker that a merge has brought flies to a free place.
    float bubbleFlyDuration = 0.9f, minJump = -1.2f, maxJump = 1.2f;
    engine::Ease bubbleFlyEase = engine::EaseKind::InOutQuad;
    // Swapped.
    float swapDuration = 0.5f, swapRadiusMultiplier = 1, swapColliderScaleDuration = 0.25f;
    // A finished item on its way to its delivery.
    float deliveryFlyDuration = 5;
};

/// Moves and squashes the stickers of a board. An animation may change a sticker's body or order for its
/// time; both are restored even when the sticker leaves in the middle of it.
class CoreLevelAnimations : public engine::Component {
  public:
    explicit CoreLevelAnimations(EffectsPool& effects, const BoardMotion& motion = {})
        : _effects(effects), _motion(motion) {}

    void PickAnimation(Sticker& sticker);
    /// The picture returns to its body.
    void DropAnimation(Sticker& sticker);
    void MergeAnimation(Sticker& sticker);
    /// Flattens the sticker against the ground, whichever side it lands on.
    void FallAnimation(Sticker& sticker);

    /// Call it every frame while a sticker is dragged: the stickers below swell, the closer the more.
    void HandleStickersHover(const Sticker& picked, const std::vector<Sticker*>& stickers);
    void ResetHover();

    /// Flies to its landing place, which is kept free meanwhile; nothing can touch the sticker on its way.
    void FlyToTop(Sticker& sticker, engine::Vec2 mergePosition, engine::Vec2 spawnPosition,
                  std::function<void()> onComplete = {});
    /// A copy of a collected sticker flies to its emitter, whose preview and body answer with a pop.
    void FlySticker(const Sticker& sticker, engine::Node& emitter, engine::Node& preview,
                    std::function<void()> callback);
    /// A copy with this picture flies along the points and shrinks to nothing.
    engine::TweenHandle FlyDeliverySticker(const Sticker& sticker, const engine::Sprite& icon,
                                           std::vector<engine::Vec2> points,
                                           std::function<void()> onComplete);
    /// Each sticker moves to the other's place; the neighbours make room.
    void SwapStickers(Sticker& first, Sticker& second);
    /// `onEnd` is called in any case, also when the animation is cut short.
    void PlayPopAnimation(engine::Node& node, float scalePercent, std::function<void()> onEnd = {});

  private:
    struct HoverState {
        engine::Ref<Sticker> sticker;
        bool isHovered = false;
        engine::TweenHandle main, shadow;
    };
    void MoveSticker(Sticker& sticker, engine::Vec2 place);
    void SetHovered(Sticker& sticker, float closeness);
    void EndHover(HoverState& state);
    engine::Node& MakeCopy(const Sticker& sticker, const engine::Sprite& sprite);

    EffectsPool& _effects;
    BoardMotion _motion;
    std::vector<HoverState> _hoverStates;
};

}  // namespace board
