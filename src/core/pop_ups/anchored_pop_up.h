#pragma once

#include "frame/popups/pop_up.h"
#include "ui/geometry.h"
#include "ui/widgets.h"

namespace core {

/// A speech bubble over something on the board. It follows its target but stays on the screen. It closes when
/// the target is gone or the player taps beside the bubble. Offers' icons that it would cut into are hidden
/// meanwhile.
class AnchoredPopUp : public frame::PopUp {
  protected:
    using PopUp::PopUp;
    /// The paper for the content; positions count from its middle.
    engine::Node& Bubble(engine::Vec2 size);
    void Follow(engine::Ref<engine::Node> target);
    void OnLateFrame() override;
    void OnDisabled() override { _deactivate.Reset(); }

  private:
    void Place();
    engine::Ref<engine::Node> _anchor, _target;
    ui::MirrorIfCrossCanvasMaxYComponent _mirror;
    ui::AddOffsetXIfCrossCanvasMaxOrMinXComponent _offset;
    ui::DeactiveIfIntersectsComponent _deactivate;
};

}  // namespace core
