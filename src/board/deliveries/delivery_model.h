#pragma once

#include <memory>
#include <optional>
#include <string>

#include "board/deliveries/delivery_config.h"
#include "board/deliveries/delivery_repository.h"
#include "engine/signal.h"

namespace content {
class ILevelConfigsContainer;
}

namespace board {

enum class DeliveryState {
    Locked,          ///< The player's level is too low.
    NotReadyToSend,  ///< No item is finished.
    ReadyToSend,
    InProgress,         ///< The van is on its way.
    ReadyToTakeReward,  ///< It is back.
    ReadyToPlay,        ///< Every sticker of the book is collected.
    DeliveriesEnd       ///< No book is left, or none for this player.
};

struct DeliveryModelOutput {
    std::string StickerBookId;  ///< Empty: none.
    board::DeliveryState DeliveryState = board::DeliveryState::DeliveriesEnd;
    board::SpeedUpSettings SpeedUpSettings;
    board::RewardsSettings RewardsSettings;
    int ReadyToSendCount = 0;
    int DeliveryIndex = 0;  ///< Of the book among all delivery books.
};

/// Deliveries run beside the main game: items that are merged on the board are sent away one by one, and the
/// van brings rewards home, among them stickers of the delivery's own book. This keeps their rules.
/// Everything is stored, so code that only wants to know how far the player is can create a model and ask it.
///
/// The model checks nothing: look at DeliveryState() before you send the van, speed it up or take its
/// rewards.
class DeliveryModel {
  public:
    DeliveryModel(std::shared_ptr<const DeliveryConfig> config, content::ILevelConfigsContainer& catalogue,
                  engine::Random& random = engine::Random::Shared());

    /// After every change.
    engine::Signal<const DeliveryModelOutput&> OnOutput;

    /// Chooses the first delivery book that is not finished, and opens it once deliveries are open.
    void UpdateSelectedDelivery();
    /// Empty: none.
    std::string SelectedStickerBookId() const { return _repository ? _repository->Id() : ""; }
    /// Worked out anew at each call.
    board::DeliveryState DeliveryState() const;

    /// Whether the last of all books is done, so that no van will drive any more.
    bool IsOver() const;
    /// Call it only then: empties the van and what waits for it. Returns the number of items.
    int TakeItems() const;

    // Only while a book is selected.
    void IncrementDeliveriesCount() { _repository->IncrementReadyToSendCount(); }
    void MarkDeliveryStarted();
    void SpeedUp(double seconds);
    void MarkRewardsReceived() { _repository->ResetCurrentDeliverySendTime(); }
    double SecondsUntilDeliveryEnd() const {
        return _repository ? _repository->SecondsUntilDeliveryEnd() : 0;
    }
    const DeliverySettings& Settings() const { return *_settings; }

  private:
    std::shared_ptr<const DeliveryConfig> _config;
    content::ILevelConfigsContainer& _catalogue;
    engine::Random& _random;
    std::optional<DeliveryRepository> _repository;
    const DeliverySettings* _settings = nullptr;  ///< Set exactly while a book is selected.
};

}  // namespace board
