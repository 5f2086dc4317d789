#pragma once

#include "engine/particles.h"

namespace book {

/// A single burst of particles in front of the map's stickers, which destroys itself at its end.
class OneBurst : public engine::Component {
  public:
    static void Play(engine::Node& map, engine::Vec2 place, engine::ParticleStyle style, int count) {
        constexpr int Above = 2000;
        engine::Node& node = map.AddChild("Burst");
        node.SetPosition(place);
        node.SetOrder(Above);
        node.Add<engine::Particles>(std::move(style)).Burst(count);
        node.Add<OneBurst>();
    }

  protected:
    void OnFrame() override {
        if (!GetNode().Get<engine::Particles>()->IsPlaying()) GetNode().Destroy();
    }
};

}  // namespace book
