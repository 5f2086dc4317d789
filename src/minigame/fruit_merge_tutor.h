#pragma once

#include <string>

#include "engine/node.h"
#include "frame/saved.h"
#include "frame/timers.h"

namespace core {
class TutorFingerAnimator;
}

namespace minigame {

class BoxWrapper;
class FallStickersInputHandler;

/// On the first visit a finger slides over the box whenever the player does nothing, until the sixth fruit
/// has fallen.
class FruitMergeTutor : public engine::Component {
  public:
    /// Teaches once for each configuration of the event.
    static void TryStartTutor(engine::Node& scene, BoxWrapper& box, FallStickersInputHandler& hand,
                              const std::string& uniqueId);
    explicit FruitMergeTutor(const std::string& uniqueId)
        : _dropsCount(uniqueId + "_merge_tutor_drops_count") {}

  protected:
    void OnFrame() override;

  private:
    void Start(BoxWrapper& box, FallStickersInputHandler& hand);
    void CountDrop();

    frame::SavedIntWrapper _dropsCount;
    engine::Ref<FallStickersInputHandler> _hand;
    frame::CustomTimer _softTutorTimer{0.3f};
    engine::Ref<core::TutorFingerAnimator> _finger;
    engine::Ref<engine::Node> _left, _right;
};

}  // namespace minigame
