#pragma once

#include "core/tutorials/finger_animator.h"
#include "core/tutorials/show_mask_handler.h"

namespace core {

/// The overlay of guided tutorials: a finger, and a mask that leaves only the tutorial's targets free. Both
/// follow the targets, which may lie on the board or in an interface, and end when one of them is destroyed.
/// They hide while a target can't be touched, because it is switched off, as when a tablet is turned, or
/// because a window or a bar covers it. Only one mask lies over the screen at a time, or each would lock the
/// other's target: the next tutorial waits unseen.
class MaskableTutor : public engine::Component {
  public:
    static MaskableTutor& Create(engine::Node& parent);

    // Each of these removes the mask, so show the finger first and then the mask. Without a target everything
    // ends.
    void ShowSmartClickHint(engine::Ref<engine::Node> target, engine::Vec2 offset = engine::Vec2(0));
    void ShowMergeHint(engine::Ref<engine::Node> first, engine::Ref<engine::Node> second);
    void ShowDragAndDropHint(engine::Ref<engine::Node> pickTarget, engine::Ref<engine::Node> dropTarget);

    /// Leaves the whole of a button free.
    void ShowSmartMask(engine::Ref<engine::Node> button);
    void ShowSmartMask(engine::Ref<engine::Node> target, engine::Vec2 size, bool transparent);
    /// Leaves a band of this width over both targets free.
    void ShowSmartMask(engine::Ref<engine::Node> first, engine::Ref<engine::Node> second, float width);
    // Leaves room for a sticker of this size, in world units.
    void ShowMask(engine::Ref<engine::Node> target, float targetUnitSize);
    void ShowMask(engine::Ref<engine::Node> first, engine::Ref<engine::Node> second, float targetUnitSize);
    void HideMask();
    void StopShowHint();
    TutorFingerAnimator& Finger() const { return *_finger; }
    ShowMaskHandler& Mask() const { return *_showMaskHandler; }
    /// Whether a tutorial now locks everything but its target.
    static bool IsLocking();

  protected:
    void OnLateFrame() override;

  private:
    void StartMask(engine::Ref<engine::Node> first, engine::Ref<engine::Node> second, engine::Vec2 size,
                   bool transparent);
    void PlaceMask();
    bool IsOtherTeaching() const;
    bool IsTargetInReach() const;
    engine::Ref<TutorFingerAnimator> _finger;
    engine::Ref<ShowMaskHandler> _showMaskHandler;
    engine::Ref<engine::Node> _maskTarget, _secondTarget;
    engine::Vec2 _maskSize{0};
    bool _isTransparent = false, _isMasking = false, _isInReach = false;
    static inline engine::Ref<MaskableTutor> _teaching;
};

}  // namespace core
