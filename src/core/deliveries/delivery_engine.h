#pragma once

#include "board/deliveries/delivery_model.h"
#include "board/drops/deliveries.h"
#include "engine/node.h"

namespace board {
class Board;
class EmitCalculator;
class Emitter;
class EmittersHandler;
}  // namespace board
namespace economy {
class PayoutHandler;
}

namespace core {

class DeliveryRewardsPopUp;
class DeliveryView;
struct DeliveryRewards;
struct DeliverySkin;

/// Runs the deliveries of a board for one visit: counts finished items, sends the van, speeds it up and hands
/// out its rewards. It also tells the board whether delivery items may come, and how they look.
class DeliveryEngine : public engine::Component, public board::IDeliveries {
  public:
    /// The id of the book that was loaded for the delivery; empty: none.
    explicit DeliveryEngine(std::string deliveryId);
    /// Call it once the board is complete, with the deliveries' card.
    void Initialize(board::Board& board, board::EmittersHandler& emitters, board::EmitCalculator& calculator,
                    DeliveryView& view);

    /// A finished item has reached the van.
    engine::Signal<> OnCollectDeliverySticker;
    engine::Signal<> OnSend, OnRewardsPopUpShow;
    engine::Signal<> OnRewardsTaken;          ///< All stickers that the van has brought are on the board.
    engine::Signal<> OnSpeedUpButtonClicked;  ///< The free button was tapped.

    board::DeliveryState DeliveryState() const;
    DeliveryView& View() const { return *_view; }

    bool IsReady() const override;
    bool IsWantingItems() const override;
    board::DeliveryStickerData FetchActualDeliveryStickerData() const override;
    void HandleStickerMerge(board::Sticker& sticker) override;

    /// Pays for all items that no van will fetch any more, on the stored board with this key too: each brings
    /// what it would have brought beside stickers.
    void PayForItemsLeft(const std::string& boardSaveKey);
    /// Removes the stickers of a book that is fully collected.
    void TryDeleteDeliveryStickers();
    /// Drops stickers that an interrupted visit still owes.
    void GiveWaitingStickers();
    void ForceUpdate() { _model.UpdateSelectedDelivery(); }

  protected:
    void OnDestroyed() override;

  private:
    void ShowOutput(const board::DeliveryModelOutput& output);
    void Send();
    void SpeedUpForHard();
    void SpeedUpForReward();
    void SpeedUpForFree();
    void EndTrip();
    void ShowRewards();
    void TakeRewards(const DeliveryRewards& rewards);
    engine::Routine GiveStickers();
    bool IsOfBook(const board::Sticker& sticker) const;
    void OpenBook();
    /// Deliveries may begin during a visit, when the player's level rises: then loads their book.
    void HandleLevel();
    engine::Routine BringBook(std::string stickerBookId);

    std::string _deliveryId;
    std::shared_ptr<const board::DeliveryConfig> _config;
    board::DeliveryModel _model;
    const DeliverySkin* _skin;
    engine::Ref<board::Board> _board;
    engine::Ref<board::EmittersHandler> _emitters;
    board::EmitCalculator* _calculator = nullptr;
    engine::Ref<board::Emitter> _emitter;  ///< Null when there is no book.
    engine::Ref<DeliveryView> _view;
    engine::Ref<DeliveryRewardsPopUp> _rewardsPopUp;
    engine::RoutineHandle _giving, _bringing;
};

/// Lets rewards be delivery items, and conditions read the number of deliveries.
void ConnectDeliveries(economy::PayoutHandler& payouts);

}  // namespace core
