#pragma once

#include "engine/particles.h"

namespace ui {

/// A single burst that doesn't end with what set it off: it plays on a node of its own under the parent,
/// which goes at the end.
///
///     UiParticleAnimation::Create(map, place, Sparkles()).StartEffect(18);
class UiParticleAnimation : public engine::Component {
  public:
    static UiParticleAnimation& Create(engine::Node& parent, engine::Vec2 place, engine::ParticleStyle style,
                                       int order = 0) {
        engine::Node& node = parent.AddChild("Burst");
        node.SetPosition(place);
        node.SetOrder(order);
        node.Add<engine::Particles>(std::move(style));
        return node.Add<UiParticleAnimation>();
    }
    /// The particles fly to this node instead of falling.
    UiParticleAnimation& SetAttractor(engine::Ref<engine::Node> target) {
        _attractor = std::move(target);
        return *this;
    }
    void StartEffect(int count) {
        auto& particles = *GetNode().Get<engine::Particles>();
        _attractor ? particles.BurstTo(count, _attractor) : particles.Burst(count);
        _isStarted = true;
    }

  protected:
    void OnFrame() override {
        if (_isStarted && !GetNode().Get<engine::Particles>()->IsPlaying()) GetNode().Destroy();
    }

  private:
    engine::Ref<engine::Node> _attractor;
    bool _isStarted = false;
};

}  // namespace ui
