/*
 * Opens a panel inside a scrolled list and holds the list at its end while the panel is there. The
 * binding calls Show when its component is enabled and again when the pop-up's show animation
 * starts, and Hide when it is disabled. Show locks the list, and Focus then puts the slot last,
 * gives it the window's width and starts the scroll. OnLateFrame repeats Focus when the slot is no
 * longer last or the width no longer fits.
 */
#include "ui/popup_scroll_slot.h"

#include <cmath>
#include <utility>

namespace ui {

using namespace engine;

void PopupScrollSlot::Show(Node& panel) {
    // Read only while no panel is shown. When one panel replaces another, the list is already
    // locked by this slot, and Hide would later restore that lock.
    if (!_visiblePanel) _wasLocked = _scrollView->IsLocked();
    _scrollView->StopMoving();
    _scrollView->SetLocked(true);
    if (_visiblePanel && _visiblePanel.Get() != &panel) _visiblePanel->SetActive(false);
    _visiblePanel = panel;
    GetNode().SetActive(true);
    panel.SetActive(true);
    Focus();
}

void PopupScrollSlot::Hide(Node& panel) {
    if (_visiblePanel.Get() != &panel) return;
    // Cleared before the nodes are switched off, so that an OnDisabled caused by that finds no
    // panel and does not enter Hide again.
    _visiblePanel = nullptr;
    _focusRoutine.Stop();
    _focusTween.Kill();
    panel.SetActive(false);
    GetNode().SetActive(false);
    if (_scrollView) _scrollView->SetLocked(_wasLocked);
}

void PopupScrollSlot::Focus() {
    _focusRoutine.Stop();
    _focusTween.Kill();
    GetNode().MoveToTop();
    GetNode().SetSize({_scrollView->GetNode().Rect().Size().x, GetNode().Size().y});
    _focusRoutine = Run(ScrollHere());
}

Routine PopupScrollSlot::ScrollHere() {
    // The list needs a frame to take over the new width.
    co_await NextFrame();
    Ref<Scroll> scroll = _scrollView;
    _focusTween = Number(scroll->NormalizedPosition(), 1, _doMoveData.Duration,
                         [scroll](float position) {
                             if (scroll) scroll->SetNormalizedPosition(position);
                         })
                      .SetEase(_doMoveData.Ease)
                      .Link(GetNode())
                      .Play();
}

void PopupScrollSlot::OnLateFrame() {
    if (!_visiblePanel || !_scrollView) return;
    const bool isLast = GetNode().SiblingIndex() + 1 == GetNode().Parent()->ChildCount();
    const float width = _scrollView->GetNode().Rect().Size().x;
    if (!isLast || std::abs(GetNode().Size().x - width) > 0.01f) Focus();
}

void PopupScrollSlot::OnDisabled() {
    if (_visiblePanel) Hide(*_visiblePanel);
}

void PopupScrollPanelBinding::OnEnabled() {
    _startShowAnimation = _popUp->OnPopUpStartShowAnimation.Subscribe([this] { ShowPanel(); });
    ShowPanel();
}

void PopupScrollPanelBinding::ShowPanel() {
    if (_slot && _panel) _slot->Show(*_panel);
}

void PopupScrollPanelBinding::OnDisabled() {
    _startShowAnimation = {};
    if (_slot && _panel) _slot->Hide(*_panel);
}

}  // namespace ui
