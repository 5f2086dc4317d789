#pragma once

#include "core/tutorials/finger_animator.h"
#include "core/tutorials/show_mask_handler.h"

namespace core {

/// The overlay of guided tutorials: a finger, and a mask that leaves free only what they are about. Targets
/// may lie on the board or in an interface.
class MaskableTutor : public engine::Component {
  public:
    static MaskableTutor& Create(engine::Node& parent);

    /// Takes the mask away: show the finger first and the mask after it. Without a target it ends everything.
    void ShowSmartClickHint(engine::Ref<engine::Node> target, engine::Vec2 offset = engine::Vec2(0));
    /// The window follows the target while that exists; with it everything ends.
    void ShowSmartMask(engine::Ref<engine::Node> target, engine::Vec2 size, bool transparent);
    void HideMask();
    void StopShowHint();
    TutorFingerAnimator& Finger() const { return *_finger; }
    ShowMaskHandler& Mask() const { return *_showMaskHandler; }

  protected:
    void OnLateFrame() override;

  private:
    void PlaceMask();
    engine::Ref<TutorFingerAnimator> _finger;
    engine::Ref<ShowMaskHandler> _showMaskHandler;
    engine::Ref<engine::Node> _maskTarget;
    engine::Vec2 _maskSize{0};
    bool _isTransparent = false;
};

}  // namespace core
