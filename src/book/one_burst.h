#pragma once

#include "engine/particles.h"

namespace book {

/// Particles that go off once, in front of the map's stickers, and clean up after themselves.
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
