#pragma once

#include <vector>

#include "engine/math.h"
#include "engine/node.h"
#include "engine/physics.h"
#include "engine/ref.h"

namespace ui {

/// Tells where interface elements lie on the screen and whether they cover each other. An element's bounds
/// are those of its rectangle, also when it is turned; measures are canvas units.
///
/// Positions need no conversion: Node::SetWorldPosition puts an element onto a sticker, and View knows the
/// screen.
namespace UtilsUI {
bool IsContains(const engine::Node& image, engine::Vec2 worldPoint);
/// Whether the element leaves the canvas at the left or right, and how far it must be moved to be inside.
bool IsCrossCanvasMaxX(const engine::Node& image, float& xOffset);
/// Whether the element leaves the canvas at the top.
bool IsCrossCanvasMaxY(const engine::Node& image);
/// Whether a corner of either lies in the other, edges included: two that cross like a plus do not intersect.
bool IsIntersects(const engine::Node& image, const engine::Node& other);
bool IsIntersects(const engine::Box& box, const engine::Box& other);
/// Whether a finger on the target's middle would miss it, since something covers it or it was scrolled away.
bool IsCovered(const engine::Node& target);
}  // namespace UtilsUI

/// The body of an element: its rectangle, stretched by these factors. Of what that adds, `offsetMultipliers`
/// tells how far it moves the middle: with {1, 10} and {0, -0.5f} the upper edge stays and the body reaches
/// far down.
engine::Shape ColliderSizeFetcher(const engine::Node& element, engine::Vec2 sizeMultipliers = engine::Vec2(1),
                                  engine::Vec2 offsetMultipliers = engine::Vec2(0));

// These keep a speech bubble on the screen. Check adapts the elements to the bubble's present place; Reset
// undoes that.

/// Moves elements sideways when the bubble leaves the screen there.
struct AddOffsetXIfCrossCanvasMaxOrMinXComponent {
    engine::Ref<engine::Node> intersectTarget;
    std::vector<engine::Ref<engine::Node>> offsetTargets;
    void Check() const;
    void Reset() const;
};

/// Turns elements upside down when the bubble leaves the screen at the top.
struct MirrorIfCrossCanvasMaxYComponent {
    engine::Ref<engine::Node> intersectTarget;
    std::vector<engine::Ref<engine::Node>> mirrorTargets;
    void Check() const;
    void Reset() const;
};

/// Hides elements that would lie over the bubble.
struct DeactiveIfIntersectsComponent {
    struct DeactivateTarget {
        std::vector<engine::Ref<engine::Node>> CheckIntersects;
        engine::Ref<engine::Node> TargetForDeactivate;
    };
    std::vector<DeactivateTarget> deactivateTargets;
    engine::Ref<engine::Node> intersectsWithTarget;
    void Check() const;
    void Reset() const;
};

}  // namespace ui
