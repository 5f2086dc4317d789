#pragma once

#include "engine/node.h"
#include "engine/signal.h"
#include "frame/timers.h"
#include "minigame/fruit.h"

namespace engine {
struct Pointer;
}

namespace minigame {

class BoxWrapper;

/// The player's hand. It takes each new fruit, carries it sideways after the finger and drops it when the
/// finger is lifted. While the bomb aims, a tap chooses a fruit instead.
class FallStickersInputHandler : public engine::Component {
  public:
    explicit FallStickersInputHandler(BoxWrapper& box);

    engine::Signal<CollisionMergeSticker&> OnDrop;
    engine::Signal<CollisionMergeSticker&> OnDestroyBoosterUsed;
    /// The new fruit has arrived and can be dropped.
    engine::Signal<> PickedObjectShowed;
    engine::Signal<> DragStarted;

    /// Gives the hand a fruit, which flies in from this place in the world, where the player saw it at this
    /// size.
    void SetPickedObject(CollisionMergeSticker& fruit, engine::Vec2 from, float seenSize);
    /// Null while the hand is empty.
    CollisionMergeSticker* PickedObject() const { return _picked.Get(); }
    bool IsReadyToDrop() const { return _picked && !_delay.TimerStarted(); }

    void SetDestroyActivated(bool isActivated);
    bool IsDestroyActivated() const { return _isDestroyActivated; }
    void SetShuffleMode(bool isOn);
    /// No booster is at work.
    bool IsFree() const { return !_isDestroyActivated && !_isShuffleMode; }
    /// Hides the fruit in the hand, for example for the lose pop-up's picture.
    void SetActivePickedObject(bool isActive);

  protected:
    void OnFrame() override;
    void OnDisabled() override { _isDragStarted = false; }

  private:
    void Drag(engine::Vec2 world);
    void Drop();
    void AimAt(engine::Vec2 world);

    BoxWrapper& _box;
    engine::Ref<CollisionMergeSticker> _picked;
    frame::CustomTimer _delay;
    bool _isDragStarted = false, _isDestroyActivated = false, _isShuffleMode = false;
};

}  // namespace minigame
