#pragma once

#include "engine/node.h"

namespace board {

/// Lets stickers bounce off an icon at the side of the screen: a capsule that lies across it, smooth and
/// inclined so that they slide back towards the middle. The fruit-drop game has none.
class IconUICapsuleCollider : public engine::Component {
  public:
    explicit IconUICapsuleCollider(float widthMultiplier = 1, float zAngle = 15,
                                   float offsetMultiplier = 0.5f)
        : _widthMultiplier(widthMultiplier), _zAngle(zAngle), _offsetMultiplier(offsetMultiplier) {}
    /// Makes the collider anew, at the icon's present place and size.
    bool TryCreateCollider();

  protected:
    void OnEnabled() override { TryCreateCollider(); }

  private:
    engine::Ref<engine::Node> _targetColliderObject;
    float _widthMultiplier, _zAngle, _offsetMultiplier;
};

}  // namespace board
