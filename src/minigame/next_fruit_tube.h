#pragma once

#include "engine/visuals.h"

namespace minigame {

/// Shows the fruit that comes after the one in the hand.
class NextStickerTube : public engine::Component {
  public:
    static constexpr engine::Vec2 Size{180, 222};
    static NextStickerTube& Create(engine::Node& parent, const engine::Placement& placement);

    /// The new fruit slides in while the last one leaves.
    void UpdateNextSticker(const engine::Sprite& picture);
    /// Where the fruit lies in the world, and how large it is shown there.
    engine::Vec2 TargetPosition() const { return _tube->WorldPosition(); }
    float TargetSize() const { return PictureSize * _tube->WorldScale().x; }

  private:
    static constexpr float PictureSize = 104;
    engine::Ref<engine::Node> _tube, _flySticker;
};

}  // namespace minigame
