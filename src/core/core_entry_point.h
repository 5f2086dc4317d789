#pragma once

#include <functional>

#include "core/board_scene.h"

namespace board {
struct OnboardingConfig;
}

namespace core {

class CoreTutor;
class DeliveryEngine;

/// The main board. A new player finds stickers laid out to learn with, everyone else the board as it was
/// left. While stickers are still being laid out one after another nothing is stored.
class CoreEntryPoint : public BoardScene {
  public:
    /// Call it once for each visit. The delivery's id may be empty.
    void Initialize(bool isFirstGameStart, std::vector<std::string> stickerBookIds, std::string deliveryId);

    /// Drops `count` free stickers from the first emitter that has some.
    engine::RoutineHandle DoAutoSpawn(int count) { return Run(AutoSpawn(count)); }
    /// Drops those of the stickers that the player has neither on the board nor collected.
    void DoOnboardingSpawn(const std::vector<board::ActiveStickerInfo>& activeStickerInfos,
                           std::function<void()> onComplete);
    /// The second wave of the tutorial's stickers.
    std::vector<board::ActiveStickerInfo> SecondWave() const;

  private:
    DeliveryEngine& BuildDeliveries(Options& options, std::string deliveryId);
    void ConnectDeliveries(DeliveryEngine& deliveries);
    void TakeDroppableItems();
    void SpawnFirstStickers(bool isFirstGameStart);
    bool IsSecondBookUntouched() const;
    engine::Routine SpawnOneAfterAnother(std::vector<board::ActiveStickerInfo> infos,
                                         std::function<void()> onComplete);
    engine::Routine AutoSpawn(int count);
    engine::Routine SpawnForLevelTwo();
    void Ready();

    std::shared_ptr<const board::OnboardingConfig> _onboarding;
};

}  // namespace core
