#pragma once

#include "economy/rewards/chest_opener.h"
#include "engine/pool.h"

namespace ui {
class ScaleButton;
}

namespace economy {

/// A piñata that the player hits until it breaks. A key swings in from alternate sides. With every hit the
/// piñata recoils, cracks and spills more confetti.
class PinataChestOpener : public ChestOpener {
  public:
    static PinataChestOpener& Build(engine::Node& parent);
    PinataChestOpener() : ChestOpener(ChestSkin::pinata_chest) {}

    bool IsComplete() const override { return _isComplete; }
    void PrepareShow() override;
    engine::Routine Show(engine::Sprite chestSprite) override;
    void Begin(frame::IVibrationService* vibrationService) override;
    void SetInputActive(bool isActive) override;
    engine::Routine Open() override;
    engine::Routine Hide() override;
    void ResetOpening() override;

    /// The confetti of one hit: little at first, everything when it breaks.
    static int ConfettiCount(int hit, int requiredTaps);

  private:
    struct Rest {
        engine::Vec2 position{0}, scale{1};
        float rotation = 0;
    };
    void HandleTap();
    void RegisterHit();
    void AnimateRecoil(float elapsed, engine::Vec2 peakOffset, engine::Vec2 outward, float peakWave);
    void ReturnToRest();
    void UpdateTapCounter();

    int _requiredTaps = 5;
    float _pinataScaleMultiplier = 1.5f;
    engine::Vec2 _keyHeadPoint{0.76f, 0.8f};
    float _keyScaleMultiplier = 1.35f, _keyWindupScaleMultiplier = 1.2f;
    float _keySwingStartAngle = -38.232f, _keySwingEndAngle = 118.162f;
    float _keyWindupDuration = 0.13f, _keySwingDuration = 0.22f, _keyHitStopDuration = 0.045f;
    float _keyApproachDistance = 150, _keyWindupLift = 45;
    float _recoilDistanceFraction = 0.5f, _recoilDuration = 0.52f, _recoilFrequency = 14, _recoilDamping = 8;
    float _squashAmount = 0.18f, _twistDegrees = 12;

    engine::Ref<engine::Node> _visualRoot, _crackOverlay;
    engine::Ref<engine::Picture> _hitImage;
    engine::Ref<engine::Label> _tapCounter;
    engine::Ref<ui::ScaleButton> _tapZone;
    engine::Ref<engine::Particles> _hitConfetti, _hitConfettiTrail;
    engine::ObjectPool<engine::Picture> _keyPool;
    ChestBurst _burst;

    frame::IVibrationService* _vibrationService = nullptr;
    Rest _rest;
    engine::Vec2 _firstHitDirection{1, 0};
    int _tapCount = 0;
    bool _isComplete = false;
};

}  // namespace economy
