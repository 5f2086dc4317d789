#pragma once

#include "engine/particles.h"
#include "engine/pool.h"

namespace board {

/// A burst of particles that calls back when the last particle is gone, or the burst is switched off before.
class PoollableParticleSystem : public engine::Component {
  public:
    explicit PoollableParticleSystem(int count) : _count(count) {}
    engine::Particles& Particles() const { return *GetNode().Get<engine::Particles>(); }
    /// Shows `count` particles, or for 0 as many as the burst was made for.
    void Play(std::function<void()> endCallback, int count = 0);

  protected:
    void OnFrame() override;
    void OnDisabled() override { End(); }

  private:
    void End();
    int _count;
    std::function<void()> _endCallback;
};

/// A gleam that runs once over a picture and follows it; it ends at once when the picture is gone.
class SplashEffect : public engine::Component {
  public:
    static SplashEffect& Create(engine::Node& parent);
    void Attach(engine::Picture& target, std::function<void()> endCallback);

  protected:
    void OnLateFrame() override;
    void OnDisabled() override { End(); }

  private:
    void Synchronise();
    void End();
    engine::Ref<engine::Picture> _target;
    engine::Ref<engine::Node> _splash;
    std::function<void()> _endCallback;
};

/// Every particle and gleam of a board, made once and used again and again.
class EffectsPool : public engine::Component {
  public:
    /// For each copy that goes when a sticker is completed.
    void SpawnMergeEffect(engine::Vec2 worldPosition) { Spawn(_mergeEffectPool, worldPosition); }
    void SpawnOpenBubbleEffect(engine::Vec2 worldPosition) { Spawn(_openBubbleEffectPool, worldPosition); }
    /// Two stickers became one of the next stage.
    void SpawnNewMergeEffect(engine::Vec2 worldPosition, engine::Picture& picture);
    /// A sticker is completed: little copies of it fly about.
    void SpawnFullMergeEffect(engine::Vec2 worldPosition, const engine::Picture& picture);
    /// Two fruits became one of this size and colour: the larger, the more it splashes.
    void SpawnMergeEffectWithBounds(engine::Vec2 worldPosition, float worldSize, engine::Color color);
    /// Also lets the gleam of a new stage run over the picture.
    void SpawnNewMergeEffectInColor(float worldSize, engine::Color color, engine::Picture& picture) {
        ShowSplashEffect(picture);
        SpawnMergeEffectWithBounds(picture.GetNode().WorldPosition(), worldSize, color);
    }
    void ShowSplashEffect(engine::Picture& picture);
    // These effects belong to their parent and are destroyed with it.
    engine::Node& SpawnBubbleIdleEffect(engine::Vec2 localPosition, engine::Node& parent);
    engine::Node& SpawnMaxStageIdleEffect(engine::Vec2 localPosition, engine::Node& parent);
    /// Adds a gleam that runs over the picture again and again. A second call changes nothing.
    static void AddSplash(engine::Picture& picture);

  protected:
    void OnCreated() override;

  private:
    using Pool = engine::ObjectPool<PoollableParticleSystem>;
    using Change = std::function<void(engine::ParticleStyle&)>;
    static void Spawn(Pool& pool, engine::Vec2 worldPosition, const Change& change = {}, int count = 0);
    Pool _mergeEffectPool, _openBubbleEffectPool, _newMergeEffectPool, _fullMergeEffectPool, _juicePool,
        _flashPool, _bubblesPool;
    engine::ObjectPool<SplashEffect> _splashEffectPool;
};

}  // namespace board
