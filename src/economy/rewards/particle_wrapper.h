#pragma once

#include <functional>
#include <optional>

#include "engine/particles.h"
#include "engine/routine.h"

namespace economy {

/// One burst of reward icons, which spill out of a point and fly to a target. Bursts are pooled: initialise
/// one, start it once, and give it back when its effect has stopped. The last callback comes one frame after
/// the last icon has landed, even if the burst is back in its pool by then.
class ParticleWrapper : public engine::Component {
  public:
    using Callback = std::function<void()>;
    using DynamicTarget = std::function<engine::Vec2()>;
    static ParticleWrapper& Build(engine::Node& parent);

    int ClampedParticlesCount() const { return _clampedParticlesCount; }
    /// Without an icon the burst keeps its last one. Without a trail colour there is no trail.
    void Initialize(int count, engine::Sprite icon, float size, engine::Color trailColor,
                    Callback onDisableCallback);
    void StartEffect(engine::Ref<engine::Node> attractor, Callback lastFinishCallback,
                     Callback everyFinishCallback);
    /// Lets the icons fly to a point of the world.
    void StartEffect(engine::Vec2 endPosition, Callback lastFinishCallback, Callback everyFinishCallback);
    /// The same to a point that is read every frame. When that fails, the last point counts.
    void StartEffect(DynamicTarget dynamicTarget, Callback lastFinishCallback, Callback everyFinishCallback,
                     std::optional<engine::Color> trailColor = {});

  protected:
    void OnFrame() override;

  private:
    void AllLanded();
    void FollowTarget();

    int _clampedParticlesCount = 0;
    engine::Ref<engine::Particles> _particleEmitter, _flash;
    engine::Ref<engine::Node> _localAttractor;
    Callback _lastFinishCallback, _everyFinishCallback, _onDisableCallback;
    engine::RoutineHandle _callbackRoutine;
    DynamicTarget _dynamicTarget;
    engine::Vec2 _lastValidTarget{0};
};

}  // namespace economy
