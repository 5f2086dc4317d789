#pragma once

#include <functional>
#include <vector>

#include "board/effects_pool.h"
#include "engine/pool.h"
#include "minigame/fruit.h"

namespace minigame {

/// The bomb's aim: marks every fruit that the player can choose for it.
class DestroyBoosterHandler : public engine::Component {
  public:
    void Activate(const std::vector<board::Sticker*>& fruits);
    void Deactivate();
    bool IsActivated() const { return !_activeViews.empty(); }
    /// The last marked fruit has merged away.
    engine::Signal<> NothingLeft;

  protected:
    void OnCreated() override;
    void OnLateFrame() override;

  private:
    struct Mark {
        engine::Ref<engine::Picture> view;
        engine::Ref<board::Sticker> target;
    };
    engine::ObjectPool<engine::Picture> _pool;
    std::vector<Mark> _activeViews;
};

/// Clears fruits out of the box one by one, the highest first, each with a burst in its colour. The bomb and
/// a revive clear fruits this way.
class DestroyFallStickersAnimation : public engine::Component {
  public:
    /// The first fruit is gone when this returns.
    void DestroyStickers(std::vector<board::Sticker*> fruits, std::function<void()> callback);

  protected:
    void OnCreated() override;

  private:
    engine::Routine Destroy(std::vector<engine::Ref<board::Sticker>> fruits, std::function<void()> callback);
    /// With several colours the squares turn from one to the next while they fly.
    void Burst(engine::Vec2 place, float size, std::vector<engine::Color> colors);
    engine::ObjectPool<board::PoollableParticleSystem> _objectPoolSquareParticle;
};

}  // namespace minigame
