#pragma once

#include "engine/layout.h"
#include "engine/tween.h"
#include "frame/popups/pop_up.h"
#include "frame/tween_data.h"

namespace ui {

/// The slot at the end of a horizontal list in which a pop-up shows a panel of its own. With a panel the slot
/// is as wide as the window onto the list, which scrolls there and stays. Put this component on the slot's
/// node, a child of the list's content.
class PopupScrollSlot : public engine::Component {
  public:
    PopupScrollSlot(engine::Scroll& scrollView, const frame::DoMoveData& doMoveData)
        : _scrollView(scrollView), _doMoveData(doMoveData) {}

    /// Replaces the present panel.
    void Show(engine::Node& panel);
    /// Does nothing when another panel is shown.
    void Hide(engine::Node& panel);

  protected:
    void OnLateFrame() override;
    void OnDisabled() override;

  private:
    void Focus();
    engine::Routine ScrollHere();

    engine::Ref<engine::Scroll> _scrollView;
    frame::DoMoveData _doMoveData;
    engine::Ref<engine::Node> _visiblePanel;
    engine::RoutineHandle _focusRoutine;
    engine::TweenHandle _focusTween;
    bool _wasLocked = false;
};

/// Keeps a pop-up's panel in the slot while the pop-up is open. Put this component on the pop-up's node.
class PopupScrollPanelBinding : public engine::Component {
  public:
    PopupScrollPanelBinding(frame::PopUp& popUp, PopupScrollSlot& slot, engine::Node& panel)
        : _popUp(popUp), _slot(slot), _panel(panel) {}

  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    void ShowPanel();
    engine::Ref<frame::PopUp> _popUp;
    engine::Ref<PopupScrollSlot> _slot;
    engine::Ref<engine::Node> _panel;
    engine::Connection _startShowAnimation;
};

}  // namespace ui
