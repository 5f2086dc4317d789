#include "minigame/fruit_merge_tutor.h"

#include "core/tutorials/finger_animator.h"
#include "engine/time.h"
#include "minigame/glass_box.h"
#include "minigame/hand.h"

namespace minigame {

using namespace engine;

void FruitMergeTutor::TryStartTutor(Node& scene, BoxWrapper& box, FallStickersInputHandler& hand,
                                    const std::string& uniqueId) {
    const frame::SavedIntWrapper tutorEnd(uniqueId + "_merge_tutor");
    if (tutorEnd == 1) return;
    // Store this at once: a player who leaves during the lesson is not taught again.
    tutorEnd = 1;
    scene.AddChild("Tutor").Add<FruitMergeTutor>(uniqueId).Start(box, hand);
}

void FruitMergeTutor::Start(BoxWrapper& box, FallStickersInputHandler& hand) {
    constexpr float Reach = 1.5f, Height = 0.2f;
    auto addPoint = [&](float x) -> Node& {
        Node& point = box.Arena().AddChild("Point");
        point.SetPosition({x, Height});
        return point;
    };
    _left = addPoint(-Reach);
    _right = addPoint(Reach);
    _hand = hand;
    _finger = core::TutorFingerAnimator::Create(GetNode());
    _finger->StopShowHint();
    _softTutorTimer.OnEnd = [this] { _finger->ShowMergeHint(_right, _left); };
    _softTutorTimer.Restart();
    Keep(hand.DragStarted.Subscribe([this] {
        _softTutorTimer.Break();
        _finger->StopShowHint();
    }));
    Keep(hand.OnDrop.Subscribe([this](CollisionMergeSticker&) { CountDrop(); }));
}

void FruitMergeTutor::OnFrame() {
    if (_hand->IsFree()) return _softTutorTimer.Tick(Time::Delta());
    // A booster asks the player for something else.
    _finger->StopShowHint();
    _softTutorTimer.Restart();
}

void FruitMergeTutor::CountDrop() {
    constexpr int Lessons = 6;
    _dropsCount += 1;
    if (_dropsCount < Lessons) return _softTutorTimer.Restart();
    for (auto& point : {_left, _right}) point->Destroy();
    GetNode().Destroy();
}

}  // namespace minigame
