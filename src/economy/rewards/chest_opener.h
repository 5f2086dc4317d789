#pragma once

#include "economy/chests_config.h"
#include "engine/particles.h"
#include "engine/routine.h"
#include "engine/tween.h"

namespace frame {
class IVibrationService;
}

namespace economy {

/// The way in which a chest opens on the screen. The chest view calls an opener through one round per chest:
/// prepared, shown, begun; once it is complete, opened, hidden and reset.
class ChestOpener : public engine::Component {
  public:
    explicit ChestOpener(ChestSkin skin) : _skin(skin) {}
    ChestSkin Skin() const { return _skin; }

    /// Whether it may open; some want the player to do something first.
    virtual bool IsComplete() const = 0;
    virtual void PrepareShow() = 0;
    virtual engine::Routine Show(engine::Sprite chestSprite) = 0;
    virtual void Begin(frame::IVibrationService* vibrationService) = 0;
    virtual void SetInputActive(bool isActive) = 0;
    virtual engine::Routine Open() = 0;
    virtual engine::Routine Hide() = 0;
    virtual void ResetOpening() = 0;

  private:
    ChestSkin _skin;
};

/// What openers share: the light that flashes when a lid springs open, and confetti.
struct ChestBurst {
    static ChestBurst Build(engine::Node& parent);
    void Play(int confetti) const;
    void Clear() const;
    engine::Ref<engine::Node> flash;
    engine::Ref<engine::Particles> confetti, sparkles;
};

/// Drops in, rattles harder and harder, and springs open by itself.
class AutoChestOpener : public ChestOpener {
  public:
    static AutoChestOpener& Build(engine::Node& parent);
    AutoChestOpener() : ChestOpener(ChestSkin::chest_skin_1) {}

    bool IsComplete() const override { return _isComplete; }
    void PrepareShow() override;
    engine::Routine Show(engine::Sprite chestSprite) override;
    void Begin(frame::IVibrationService*) override { _isComplete = true; }
    void SetInputActive(bool) override {}
    engine::Routine Open() override;
    engine::Routine Hide() override;
    void ResetOpening() override { _isComplete = false; }

  private:
    engine::Ref<engine::Node> _visualRoot;
    engine::Ref<engine::Picture> _chestIcon;
    engine::Sprite _closed;
    ChestBurst _burst;
    bool _isComplete = false;
};

}  // namespace economy
