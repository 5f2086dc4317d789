/*
 * Copies a node's place into a record that can be stored, and puts it back. Position and rotation
 * are held as world values, but the scale is the node's own, so a parent's scale still acts on it.
 */
#pragma once

#include "engine/node.h"
#include "frame/record.h"

namespace frame {

struct CustomVector3 {
    float X = 0, Y = 0, Z = 0;
    RECORD(X, Y, Z)
};

/// Where an object stands, as the board save and the level data hold it.
struct CustomTransform {
    CustomVector3 WorldPosition, EulerAngles, LocalScale{1, 1, 1};
    RECORD(WorldPosition, EulerAngles, LocalScale)

    static CustomTransform Of(const engine::Node& node) {
        engine::Vec2 position = node.WorldPosition(), scale = node.Scale();
        return {{position.x, position.y}, {0, 0, node.WorldRotation()}, {scale.x, scale.y, 1}};
    }
    void ApplyTo(engine::Node& node) const {
        node.SetWorldPosition({WorldPosition.X, WorldPosition.Y});
        // The node takes a rotation relative to its parent: a stored 90 under a parent turned by
        // 30 sets 60.
        float parentRotation = node.Parent() ? node.Parent()->WorldRotation() : 0;
        node.SetRotation(EulerAngles.Z - parentRotation);
        node.SetScale(engine::Vec2{LocalScale.X, LocalScale.Y});
    }
};

}  // namespace frame
