#pragma once

#include <memory>

#include "board/sticker.h"
#include "engine/tween.h"
#include "frame/timers.h"
#include "minigame/fruit_settings.h"

namespace minigame {

/// Makes a sticker a fruit. A fruit hangs in the player's hand until it is dropped, and merges by itself when
/// it touches an equal one. Each stage has its own size, shape and colour.
class CollisionMergeSticker : public engine::Component {
  public:
    CollisionMergeSticker(board::Sticker& sticker, std::shared_ptr<const FallStickers> looks)
        : _sticker(sticker), _looks(std::move(looks)) {}
    /// The kind of all fruits of one event.
    static board::StickerKind MakeKind(const FallStickers& looks);
    /// Null for a sticker that is no fruit.
    static CollisionMergeSticker* Of(const board::Sticker& sticker) {
        return sticker.GetNode().Get<CollisionMergeSticker>();
    }

    board::Sticker& Sticker() const { return _sticker; }
    engine::Color Color() const { return _looks->ColorOf(_sticker.CurrentStageIndex()); }
    float SizeOf(int stage) const { return _looks->SizeOf(stage); }

    /// Puts the fruit into the hand: nothing touches it, and only the hand moves it.
    void Pick();
    void Drop();
    /// In a lost run the fruit neither moves nor merges, not even when it has just grown.
    void SetStill(bool isStill);
    /// False in the first second after its drop.
    bool IsAvailable() const { return !_availableTimer.TimerStarted(); }
    /// Called every frame while the box is full.
    void TrySetBlinkingState(bool isBlinking);

  protected:
    void OnCreated() override;
    void OnFrame() override;

  private:
    bool IsCanMerge() const { return _isDropped && !_isGrowing && !_isStill; }
    void Touch(engine::Body& other);
    /// The merged fruit grows out of the middle between the two.
    void Grow();
    void Reset();

    board::Sticker& _sticker;
    std::shared_ptr<const FallStickers> _looks;
    frame::CustomTimer _availableTimer{1};
    engine::TweenHandle _blinking;
    bool _isDropped = false, _isGrowing = false, _isStill = false, _isBlinking = false;
};

/// Makes a fruit's picture wobble like jelly until it rests at this scale.
void FruitScale(engine::Node& view, float scale, float delay = 0);

}  // namespace minigame
