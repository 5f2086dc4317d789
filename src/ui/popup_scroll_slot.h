#pragma once

#include "engine/layout.h"
#include "engine/tween.h"
#include "frame/popups/pop_up.h"
#include "frame/tween_data.h"

namespace ui {

/// The place at the end of a horizontal list in which a pop-up shows a panel of its own. While one is there
/// the slot is as wide as the window onto the list, which scrolls to it and stays. It belongs on the slot's
/// node, a child of the list's content.
class PopupScrollSlot : public engine::Component {
  public:
    PopupScrollSlot(engine::Scroll& scrollView, const frame::DoMoveData& doMoveData)
        : _scrollView(scrollView), _doMoveData(doMoveData) {}

    /// Replaces the panel that is there.
    void Show(engine::Node& panel);
    /// Nothing happens when another panel is there.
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

/// On a pop-up's node: keeps the pop-up's panel in the slot for as long as the pop-up is open.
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
