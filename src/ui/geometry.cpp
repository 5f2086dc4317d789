/*
 * Compares the world bounds of interface nodes with the canvas, with other nodes and with what a
 * finger would hit, and adapts speech bubble elements to the outcome. The UtilsUI functions only
 * measure. The Check methods call them and change position, scale or activity of their targets;
 * Reset writes fixed resting values instead of remembered ones.
 */
#include "ui/geometry.h"

#include <algorithm>

#include "engine/drawing_order.h"
#include "engine/input.h"
#include "engine/view.h"
#include "engine/visuals.h"

namespace ui {

using engine::Box;
using engine::Node;
using engine::Vec2;

namespace UtilsUI {

bool IsContains(const Node& image, Vec2 worldPoint) {
    return image.WorldRect().Contains(worldPoint);
}

// The left side is tested first, so an element wider than the canvas that sticks out on both sides
// is aligned at its left edge.
bool IsCrossCanvasMaxX(const Node& image, float& xOffset) {
    Box rect = image.WorldRect(), canvas = engine::View::World();
    xOffset = 0;
    if (rect.min.x < canvas.min.x)
        xOffset = canvas.min.x - rect.min.x;
    else if (rect.max.x > canvas.max.x)
        xOffset = canvas.max.x - rect.max.x;
    // World units become canvas units here, as anchored positions need them: 1 world unit too far
    // left at a scale of 0.5 gives an offset of 2.
    xOffset /= engine::View::CanvasScale();
    return xOffset != 0;
}

bool IsCrossCanvasMaxY(const Node& image) {
    return image.WorldRect().max.y > engine::View::World().max.y;
}

bool IsIntersects(const Box& box, const Box& other) {
    auto holdsCorner = [](const Box& a, const Box& b) {
        return a.Contains(b.min) || a.Contains(b.max) || a.Contains({b.min.x, b.max.y}) ||
               a.Contains({b.max.x, b.min.y});
    };
    // Both directions are needed: a small box wholly inside a large one contains no corner of it.
    return holdsCorner(box, other) || holdsCorner(other, box);
}

bool IsIntersects(const Node& image, const Node& other) {
    return IsIntersects(image.WorldRect(), other.WorldRect());
}

bool IsCovered(const Node& target) {
    const Vec2 middle = target.HasRect() ? target.WorldRect().Center() : target.WorldPosition();
    if (!engine::View::World().Contains(middle)) return true;
    for (const Node* list = target.Parent(); list; list = list->Parent())
        if (list->HasRect() && list->Get<engine::Mask>() && !list->Rect().Contains(list->ToLocal(middle)))
            return true;
    // A hit on the target's own child or on one of its ancestors does not count as covering.
    const Node* found = engine::InterfaceAt(engine::View::WorldToScreen(middle));
    if (!found || found->IsUnder(target) || target.IsUnder(*found)) return false;
    // The covering node may be another part of the same button.
    const auto* touch = found->GetInParents<engine::Touch>();
    if (touch && target.IsUnder(touch->GetNode())) return false;
    return engine::IsDrawnAbove(*found, target);
}

}  // namespace UtilsUI

engine::Shape ColliderSizeFetcher(const Node& element, Vec2 sizeMultipliers, Vec2 offsetMultipliers) {
    const Box rect = element.Rect();
    const Vec2 size = rect.Size() * sizeMultipliers;
    // With a height of 100 and the factors 10 and -0.5, the body is 1000 high and its middle moves
    // by -0.5 * 900 = -450, which leaves the upper edge at 50 above the old middle.
    return engine::Shape::Rectangle(size, rect.Center() + offsetMultipliers * (size - rect.Size()));
}

void AddOffsetXIfCrossCanvasMaxOrMinXComponent::Check() const {
    float offset;
    if (!UtilsUI::IsCrossCanvasMaxX(*intersectTarget, offset)) return;
    // The shift is added to the present position, so repeated calls add up unless the moved
    // elements carry intersectTarget with them.
    for (const auto& target : offsetTargets)
        target->SetAnchoredPosition(target->AnchoredPosition() + Vec2(offset, 0));
}

void AddOffsetXIfCrossCanvasMaxOrMinXComponent::Reset() const {
    // The resting place is x = 0, not the x from before Check; y is kept.
    for (const auto& target : offsetTargets) target->SetAnchoredPosition({0, target->AnchoredPosition().y});
}

void MirrorIfCrossCanvasMaxYComponent::Check() const {
    Vec2 scale(1, UtilsUI::IsCrossCanvasMaxY(*intersectTarget) ? -1 : 1);
    for (const auto& target : mirrorTargets) target->SetScale(scale);
}

void MirrorIfCrossCanvasMaxYComponent::Reset() const {
    for (const auto& target : mirrorTargets) target->SetScale(1);
}

void DeactiveIfIntersectsComponent::Check() const {
    for (const auto& entry : deactivateTargets) {
        if (!entry.TargetForDeactivate) continue;
        // Empty references in the list are skipped, but intersectsWithTarget must be set. Check
        // only hides, so an element comes back through Reset alone.
        bool isHit = std::any_of(entry.CheckIntersects.begin(), entry.CheckIntersects.end(),
                                 [this](const auto& image) {
                                     return image && UtilsUI::IsIntersects(*image, *intersectsWithTarget);
                                 });
        if (isHit) entry.TargetForDeactivate->SetActive(false);
    }
}

void DeactiveIfIntersectsComponent::Reset() const {
    for (const auto& entry : deactivateTargets)
        if (entry.TargetForDeactivate) entry.TargetForDeactivate->SetActive(true);
}

}  // namespace ui
