#include "minigame/hand.h"

#include <algorithm>

#include "board/groups.h"
#include "engine/glance.h"
#include "engine/input.h"
#include "engine/physics.h"
#include "engine/time.h"
#include "engine/tween.h"
#include "engine/view.h"
#include "minigame/glass_box.h"

namespace minigame {

using namespace engine;

namespace {

constexpr float DelayBeforeDrop = 0.345f, MoveSeconds = 0.26f;
/// The part of the screen at its top where no drag begins.
constexpr float TopOffsetPercentage = 0.2f;

/// Keeps a fruit of that half size between the walls; one that is too large keeps to the left.
float KeepInside(float x, float half) {
    return std::max(BoxWrapper::Inside.min.x + half, std::min(x, BoxWrapper::Inside.max.x - half));
}

/// The first finger that is not on a button.
const Pointer* Finger() {
    const auto& pointers = Input::Pointers();
    const auto finger = std::ranges::find(pointers, false, &Pointer::overInterface);
    return finger == pointers.end() ? nullptr : &*finger;
}

}  // namespace

FallStickersInputHandler::FallStickersInputHandler(BoxWrapper& box) : _box(box), _delay(DelayBeforeDrop) {
    _delay.OnEnd = [this] { PickedObjectShowed.Raise(); };
}

void FallStickersInputHandler::SetPickedObject(CollisionMergeSticker& fruit, Vec2 from, float seenSize) {
    fruit.Pick();
    _picked = fruit;
    Node& node = fruit.Sticker().GetNode();
    const float size = fruit.Sticker().TargetWorldSize();
    // The holder stays where the finger left it, as far as the new fruit fits there.
    const float half = size / 2, x = KeepInside(_box.HolderX(), half);
    const Vec2 place{x, BoxWrapper::HolderTips - half + 0.08f};
    node.SetWorldPosition(from);
    node.SetScale(seenSize / size);
    MoveTo(node, place, MoveSeconds).SetEase(EaseKind::OutBack).Play();
    ScaleTo(node, 1, MoveSeconds).SetEase(EaseKind::OutQuad).Play();
    _box.MoveHolder(x, place.y - half);
    _delay.Restart();
    SetActivePickedObject(!_isDestroyActivated && !_isShuffleMode);
}

void FallStickersInputHandler::OnFrame() {
    _delay.Tick(Time::Delta());
    const Pointer* finger = Finger();
    const bool isTap = finger && finger->phase == PointerPhase::Began;
    if (_isDestroyActivated) {
        // Whoever has just bought the bomb may still be tapping on its price.
        constexpr float Finger = 1;
        const Vec2 place = isTap ? View::ScreenToWorld(finger->began) : Vec2(0);
        if (isTap && !FollowsTap(*finger, Box::Around(place, Vec2(Finger)))) AimAt(place);
        return;
    }
    if (_isShuffleMode) return;
    const float highest = View::WorldToScreen(View::World().max).y * (1 - TopOffsetPercentage);
    if (!_isDragStarted && isTap && finger->screen.y < highest) {
        _isDragStarted = true;
        DragStarted.Raise();
    }
    if (!_isDragStarted || !finger) return;
    _isDragStarted = finger->phase != PointerPhase::Ended && finger->phase != PointerPhase::Cancelled;
    if (_delay.TimerStarted()) return;
    Drag(finger->World());
    if (finger->phase == PointerPhase::Ended) Drop();
}

void FallStickersInputHandler::Drag(Vec2 world) {
    if (!_picked) return;
    Node& node = _picked->Sticker().GetNode();
    const float half = _picked->Sticker().TargetWorldSize() / 2;
    const float x = KeepInside(node.Parent()->ToLocal(world).x, half);
    node.SetPosition({x, node.Position().y});
    _box.MoveHolder(x, node.Position().y - half);
}

void FallStickersInputHandler::Drop() {
    if (!_picked) return;
    CollisionMergeSticker& fruit = *_picked;
    _picked = nullptr;
    fruit.Drop();
    OnDrop.Raise(fruit);
}

void FallStickersInputHandler::AimAt(Vec2 world) {
    std::vector<Body*> found;
    Physics::OverlapPoint(world, board::Groups::Stickers, found);
    for (Body* body : found)
        if (auto* fruit = body->GetNode().Get<CollisionMergeSticker>())
            return OnDestroyBoosterUsed.Raise(*fruit);
}

void FallStickersInputHandler::SetActivePickedObject(bool isActive) {
    if (_picked) _picked->Sticker().GetNode().SetActive(isActive);
}

void FallStickersInputHandler::SetDestroyActivated(bool isActivated) {
    _isDestroyActivated = isActivated;
    SetActivePickedObject(!isActivated);
}

void FallStickersInputHandler::SetShuffleMode(bool isOn) {
    _isShuffleMode = isOn;
    SetActivePickedObject(!isOn);
}

}  // namespace minigame
