/*
 * Scales and shifts the frame so that the held content fits between whatever covers the screen's
 * top and bottom. Hold stores the content and its vertical reach and calls Fit, which does nothing
 * while there is no content. CoveredNow supplies the covered heights, taking the larger of the
 * unsafe margin and the bar or banner.
 */
#include "ui/safe_frame.h"

#include <algorithm>

#include "engine/view.h"
#include "frame/popups/pop_up_policy.h"

namespace ui {

using engine::Node;
using engine::View::CanvasScale;

SafeFrame& SafeFrame::Create(Node& parent) {
    return parent.AddChild("SafeFrame", engine::Place::Fill()).Add<SafeFrame>();
}

void SafeFrame::Hold(Node& content, float lowest, float highest) {
    _content = content;
    _lowest = lowest;
    _highest = highest;
    Fit();
}

SafeFrame::Covered SafeFrame::CoveredNow() {
    const engine::Box world = engine::View::World(), safe = engine::View::SafeArea();
    Covered covered{.above = (world.max.y - engine::View::ScreenToWorld(safe.max).y) / CanvasScale(),
                    .below = (engine::View::ScreenToWorld(safe.min).y - world.min.y) / CanvasScale()};
    if (const auto* bar = frame::PopUpSurroundings::CurrencyBar())
        covered.above = std::max(covered.above, bar->CoveredHeight());
    if (const auto* banner = frame::PopUpSurroundings::Banner())
        covered.below = std::max(covered.below, banner->CoveredHeight());
    return covered;
}

void SafeFrame::Fit() {
    if (!_content) return;
    const Covered covered = CoveredNow();
    const engine::Box screen = GetNode().Rect();
    const float floor = screen.min.y + covered.below, ceiling = screen.max.y - covered.above;
    const float lowest = _content->AnchoredPosition().y + _lowest, height = _highest - _lowest;
    // Never enlarges. Content 1000 high with room for 800 gets 0.8.
    const float scale = std::min(1.0f, (ceiling - floor) / height);
    const float highestPlace = ceiling - (lowest + height) * scale;
    // Stays at 0 when that fits, otherwise moves down below the ceiling or up above the floor. The
    // floor is applied last; once the content is shrunk, both limits give the same place.
    const float y = std::max(std::min(0.0f, highestPlace), floor - lowest * scale);
    GetNode().SetScale(scale);
    if (GetNode().AnchoredPosition().y != y) GetNode().SetAnchoredPosition({0, y});
}

}  // namespace ui
