#pragma once

#include <functional>
#include <vector>

#include "engine/visuals.h"

namespace engine {

/// What a burst looks like. Units are the node's own: world units on the board, canvas units in an interface.
struct ParticleStyle {
    std::vector<Sprite> sprites;  ///< One is picked for each particle.
    std::vector<Color> colors{White};
    float lifetimeMin = 0.5f, lifetimeMax = 1;
    float speedMin = 1, speedMax = 3;
    float angleMin = 0, angleMax = 360;  ///< Degrees; 90 is up.
    float sizeMin = 0.2f, sizeMax = 0.4f;
    float endSize = 0;                 ///< As a fraction of the start size.
    float tiltMin = 0, tiltMax = 360;  ///< How they stand when they start.
    float spinMin = -180, spinMax = 180;
    float growth = 0;  ///< Seconds until they have their full size.
    Vec2 gravity{0};
    float drag = 0;
    Vec2 boxSize{0};  ///< Particles start anywhere inside.
    float radius = 0;
    bool fade = true;
    /// With an attractor: seconds of free flight before it pulls.
    float freeFlight = 0.25f;
    float landingSize = 1;  ///< Of those that land, as a fraction of the start size.
    /// Drawn behind those that fly to an attractor: this picture's cross-section, fading out.
    Sprite trail;
    Color trailColor = Clear;
};

/// Short-lived pictures in flight. With an attractor each flies to it and says when it lands. The last event
/// comes exactly once for each burst, also when the node is switched off meanwhile.
class Particles : public Visual {
  public:
    explicit Particles(ParticleStyle style = {});
    void SetStyle(ParticleStyle style);
    const ParticleStyle& Style() const { return _style; }

    struct Landing {
        std::function<void(int index, int count)> onEach;
        std::function<void()> onLast;
    };
    void Burst(int count);
    void BurstTo(int count, Ref<Node> attractor, Landing landing = {});
    /// So many a second until stopped.
    void Emit(float perSecond);
    void Stop(bool clear = false);
    bool IsPlaying() const;
    Box Bounds() const override;

  protected:
    void OnFrame() override;
    void OnDisabled() override;
    void Draw(Batch& batch) override;

  private:
    struct Particle {
        Vec2 position, velocity, start;
        float age, lifetime, size, rotation, spin;
        int sprite, burst;
        Color color;
    };
    struct BurstState {
        Ref<Node> attractor;
        Landing landing;
        int id = 0, count = 0, landed = 0;
        Vec2 target{0};  ///< Where the attractor is, in the node's space.
    };
    const BurstState* BurstOf(const Particle& particle) const;
    /// Answers whether it still flies.
    bool Move(Particle& particle, const BurstState* burst, float delta);
    /// The part of its way to the attractor that it has behind it, 0 to 1, and where that is.
    float WayOf(const Particle& particle) const;
    Vec2 PlaceAt(const Particle& particle, const BurstState& burst, float way) const;
    void DrawTrail(Batch& batch, const Particle& particle) const;
    void FinishBursts();

    ParticleStyle _style;
    std::vector<Particle> _particles;
    std::vector<int> _ended;  ///< The bursts of those that ended in this frame.
    std::vector<BurstState> _bursts;
    float _rate = 0, _due = 0;
    int _nextBurst = 0;
};

}  // namespace engine
