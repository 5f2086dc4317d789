#pragma once

#include <optional>
#include <vector>

#include "board/merge_finder.h"
#include "board/sticker.h"
#include "engine/tween.h"
#include "frame/math_utils.h"
#include "ui/drag_and_drop.h"

namespace board {

class CoreLevelAnimations;
class StickersListWrapper;
class TrashZone;

/// Drags stickers: the picture follows the finger in the same frame while the body stays where it lies. When
/// the player lets go, the sticker is thrown away, merged, swapped with the one below, or returns to its
/// place.
class StickersMergeInputHandler : public ui::DragAndDropInput<Sticker> {
  public:
    StickersMergeInputHandler(const StickersListWrapper& stickers, CoreLevelAnimations& animations);

    void AddTrashZone(TrashZone& zone) { _trashZones.push_back(zone); }
    /// Whether the sticker that the player drags would fall into the zone now: its middle or the finger is
    /// there.
    bool IsOver(const TrashZone& zone, const Sticker& picked) const;
    /// Lets go of a sticker that leaves the board, if the player holds it.
    void Forget(const Sticker& sticker);

  protected:
    void PickLogic(Sticker& picked) override;
    void DragLogic(Sticker& picked, engine::Vec2 pointer, engine::Vec2 offset) override;
    void DropLogic(Sticker& picked, bool isCancelled) override;

  private:
    bool TryDelete(Sticker& picked);
    Sticker* FindTarget(const Sticker& picked) const;
    void TrySwap(Sticker& target, Sticker& picked);
    void ShakeSwapCandidate(const Sticker& picked);
    void StopShake();
    void SetGlow(const Sticker& picked, bool glows);

    const StickersListWrapper& _stickers;
    CoreLevelAnimations& _animations;
    std::vector<engine::Ref<TrashZone>> _trashZones;
    engine::Ref<Sticker> _shakingSticker;
    engine::TweenHandle _shakingTween;
    std::optional<frame::OneEuroFilter2D> _dragFilter;
    engine::Vec2 _finger{0};
    engine::Vec2 _place{0};  ///< Where the finger holds the sticker, without any smoothing.
};

/// A place of the interface that stickers can be thrown into: the rectangle of its node.
class TrashZone : public engine::Component {
  public:
    /// `activeView` is shown while a sticker would fall into it.
    explicit TrashZone(StickersMergeInputHandler& input, engine::Ref<engine::Node> activeView = nullptr)
        : _input(input), _activeView(std::move(activeView)) {}

    engine::Signal<Sticker&> OnDelete;
    engine::Signal<> OnClick;

    /// False for a sticker that may not be deleted.
    bool TryDelete(Sticker& sticker);
    void SetActiveView(bool active);

  protected:
    void OnCreated() override;
    void OnFrame() override;

  private:
    StickersMergeInputHandler& _input;
    engine::Ref<engine::Node> _activeView;
};

/// Tells taps on stickers from drags. A tap is released within a moment and at nearly the same place.
class ClickInput : public engine::Component {
  public:
    /// Any sticker was tapped; its kind has answered already.
    engine::Signal<Sticker&> OnClick;

  protected:
    void OnFrame() override;

  private:
    engine::Ref<Sticker> _clickable;
    int _pointer = 0;
    float _timeLeft = 0;
};

}  // namespace board
