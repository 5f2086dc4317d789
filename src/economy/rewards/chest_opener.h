#pragma once

#include "economy/chests_config.h"
#include "engine/particles.h"
#include "engine/routine.h"
#include "engine/tween.h"

namespace frame {
class IVibrationService;
}

namespace economy {

/// One way of opening a chest on the screen. For each chest the view prepares, shows and begins the opener.
/// Once that is complete, the view opens, hides and resets it.
class ChestOpener : public engine::Component {
  public:
    explicit ChestOpener(ChestSkin skin) : _skin(skin) {}
    ChestSkin Skin() const { return _skin; }

    /// Whether the chest may open; for some chests the player has to do something first.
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

/// The effects that openers share: a flash of light when the lid springs open, and confetti.
struct ChestBurst {
    static ChestBurst Build(engine::Node& parent);
    void Play(int confetti) const;
    void Clear() const;
    engine::Ref<engine::Node> flash;
    engine::Ref<engine::Particles> confetti, sparkles;
};

/// The chest drops in, rattles harder and harder, and springs open by itself.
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
