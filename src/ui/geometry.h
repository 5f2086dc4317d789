#pragma once

#include <vector>

#include "engine/math.h"
#include "engine/node.h"
#include "engine/ref.h"

namespace ui {

/// Where interface elements lie on the screen and over each other. An element's bounds are those of its
/// rectangle, turned or not; measures are canvas units.
namespace UtilsUI {
bool IsContains(const engine::Node& image, engine::Vec2 worldPoint);
/// Whether it leaves the canvas at the left or right, and how far it must be moved to be inside.
bool IsCrossCanvasMaxX(const engine::Node& image, float& xOffset);
/// Whether it leaves the canvas at the top.
bool IsCrossCanvasMaxY(const engine::Node& image);
/// Whether a corner of either lies in the other, edges included: two that cross like a plus do not intersect.
bool IsIntersects(const engine::Node& image, const engine::Node& other);
bool IsIntersects(const engine::Box& box, const engine::Box& other);
/// Whether a finger put on the target's middle would miss it: something lies over it, or it was scrolled
/// away.
bool IsCovered(const engine::Node& target);
}  // namespace UtilsUI

// What keeps a speech bubble on the screen. Check looks at how things are now; Reset takes it back.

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

/// Hides what would lie over the bubble.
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
