#pragma once

#include <functional>
#include <vector>

#include "engine/visuals.h"

namespace engine {

/// What a burst looks like. Units are the node's own: world units on the board, canvas units in an interface.
struct ParticleStyle {
    std::vector<Sprite> sprites;  ///< One is picked for each particle.
    std::vector<Color> colors{White};
    /// The colours through which every particle goes in its life, instead of one of its own.
    std::vector<Color> lifeColors;
    float lifetimeMin = 0.5f, lifetimeMax = 1;
    float speedMin = 1, speedMax = 3;
    float angleMin = 0, angleMax = 360;  ///< Degrees; 90 is up.
    float sizeMin = 0.2f, sizeMax = 0.4f;
    float endSize = 0;                 ///< A fraction of the start size.
    float tiltMin = 0, tiltMax = 360;  ///< The picture's rotation at the start.
    float spinMin = -180, spinMax = 180;
    float growth = 0;  ///< Seconds until they have their full size.
    Vec2 gravity{0};
    float drag = 0;
    Vec2 boxSize{0};  ///< Particles start anywhere inside.
    float radius = 0;
    bool fade = true;
    /// With an attractor: seconds of free flight before it pulls the particles.
    float freeFlight = 0.25f;
    float landingSize = 1;  ///< With an attractor: the size on landing, as a fraction of the start size.
    /// Particles that fly to an attractor draw a fading trail, whose cross-section is this picture.
    Sprite trail;
    Color trailColor = Clear;
};

/// Short-lived pictures in flight. With an attractor each particle flies to it, and its landing calls back.
/// The last callback of a burst comes exactly once, also when the node is switched off meanwhile.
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
    /// Emits this many particles a second until stopped.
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
    /// Returns whether the particle still flies.
    bool Move(Particle& particle, const BurstState* burst, float delta);
    /// How far the particle is on its way to the attractor, 0 to 1, and the place on that way.
    float WayOf(const Particle& particle) const;
    Vec2 PlaceAt(const Particle& particle, const BurstState& burst, float way) const;
    void DrawTrail(Batch& batch, const Particle& particle) const;
    void FinishBursts();

    ParticleStyle _style;
    std::vector<Particle> _particles;
    std::vector<int> _ended;  ///< The bursts of the particles that ended in this frame.
    std::vector<BurstState> _bursts;
    float _rate = 0, _due = 0;
    int _nextBurst = 0;
};

}  // namespace engine
