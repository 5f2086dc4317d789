/*
 * Draws a rounded track with a handle on it, and sets the handle's anchors anew when the scroll
 * reports a change or the bar is enabled or resized.
 */
#include "ui/scroll_bar.h"

#include <algorithm>

namespace ui {

void ScrollBar::OnCreated() {
    engine::PanelStyle track{
        .top = Theme::Ink.WithAlpha(0.12f), .bottom = Theme::Ink.WithAlpha(0.12f), .radius = 999};
    GetNode().Add<engine::Panel>(track).SetCatchesInput(false);
    track.top = track.bottom = Theme::Cream;
    auto& handle = AddPanel(GetNode(), engine::Place::Fill(), track);
    handle.SetCatchesInput(false);
    _handle = handle.GetNode();
    Keep(_scroll->Changed.Subscribe([this] { Follow(); }));
}

void ScrollBar::Follow() {
    if (!_scroll || !_handle) return;
    // At least 1, so that an empty column doesn't lead to a division by zero.
    const float all = std::max(1.0f, _scroll->Content().Rect().Size().y);
    const float seen = std::min(1.0f, _scroll->GetNode().Rect().Size().y / all);
    // For a column 1000 high in a view of 250, `seen` is 0.25. Position 0 then puts the handle at
    // 0.75 to 1, and position 1 at 0 to 0.25.
    const float top = 1 - std::clamp(_scroll->NormalizedPosition(), 0.0f, 1.0f) * (1 - seen);
    _handle->SetAnchors({0, top - seen}, {1, top});
}

ScrollBar& AddScrollBar(Node& parent, const Placement& placement, engine::Scroll& scroll) {
    return parent.AddChild("ScrollBar", placement).Add<ScrollBar>(scroll);
}

}  // namespace ui
