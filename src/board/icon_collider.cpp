#include "board/icon_collider.h"

#include "board/groups.h"
#include "engine/physics.h"
#include "frame/constants.h"

namespace board {

using namespace engine;

bool IconUICapsuleCollider::TryCreateCollider() {
    if (_targetColliderObject) _targetColliderObject->Destroy();
    if (frame::Constants::CurrentGameState() == frame::StateName::fallStickerMerge) return false;
    float side = GetNode().WorldPosition().x > 0 ? 1 : -1;
    Vec2 size = GetNode().Rect().Size();
    float width = size.x * _widthMultiplier;
    Node& collider = GetNode().AddChild("Collider");
    // Capsules stand upright: a quarter turn lays this one down, and its 'down' points to the right.
    collider.SetRotation(90 + side * _zAngle);
    Shape shape = Shape::Capsule({size.y, width}, {0, -side * width * _offsetMultiplier});
    collider.Add<Body>(
        Body::Options{.kind = BodyKind::Static, .shape = shape, .friction = 0, .group = Groups::Walls});
    _targetColliderObject = collider;
    return true;
}

}  // namespace board
