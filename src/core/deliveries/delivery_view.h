#pragma once

#include <functional>

#include "board/deliveries/delivery_model.h"
#include "engine/tween.h"
#include "ui/idle.h"
#include "ui/widgets.h"

namespace board {
class CoreLevelAnimations;
class Sticker;
}  // namespace board

namespace core {

struct DeliverySkin;

struct DeliveryViewData {
    board::DeliveryModelOutput Output;
    const DeliverySkin* Skin = nullptr;
    std::function<double()> SecondsUntilEnd;
    int LevelCountWhenOpen = 0;
};

/// The card of the deliveries beside the row of books. Its front shows where the van is and what the player
/// can do. Its back shows the book whose stickers the van brings.
class DeliveryView : public engine::Component {
  public:
    static DeliveryView& Create(engine::Node& parent, const engine::Placement& placement);

    engine::Signal<> OnSendButtonClicked, OnTakeRewardsClicked;
    /// The van must be back now.
    engine::Signal<> OnTimeEnd;
    engine::Signal<> OnSpeedUpForHardButtonClicked, OnSpeedUpForRewardButtonClicked,
        OnSpeedUpForFreeButtonClicked;

    void UpdateConfig(const DeliveryViewData& data);
    /// A finished item flies into the van.
    void AnimateSticker(board::CoreLevelAnimations& animations, const board::Sticker& sticker,
                        std::function<void()> landed);
    /// Shows the book for two seconds, or for two more.
    void ShowProgressBar();
    /// Shows a free button instead of the paid ones, for the lesson.
    void ShowSpeedUpFreeButton();
    void SetIsCanRotateView(bool can) { _isCanRotateView = can; }
    /// What the card shows.
    board::DeliveryState State() const { return _data.Output.DeliveryState; }
    /// The place for the book's card.
    engine::Node& Back() const { return *_back; }

  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    void Build();
    void UpdateView();
    void ShowBottom(engine::Node* shown);
    void ShowSpeedUp();
    void SetPictures(bool isClosed);
    /// Turns the van's picture in the direction of its drive.
    void TurnVan(bool isAway);
    void HandleSoftClick();
    void Turn(bool isBack);
    engine::Routine ShowBookForAWhile();
    engine::Routine WatchTrip();

    DeliveryViewData _data;
    engine::Ref<engine::Node> _card, _front, _back, _road, _badge, _sparkles, _smoke;
    engine::Ref<engine::Panel> _panel;
    engine::Ref<engine::Picture> _van, _item, _presents;
    engine::Ref<ui::IdleMotion> _vanMotion;
    engine::Ref<engine::Label> _count, _text, _timeLeft, _price, _minutes;
    engine::Ref<engine::Node> _send, _notReady, _take, _forHard, _forReward, _forFree;
    engine::RoutineHandle _turnRoutine, _tripRoutine;
    engine::TweenHandle _flight, _turn, _vanTurn;
    float _delayBeforeTurnBack = 0;
    bool _isCanRotateView = true, _isFreeSpeedUp = false, _isAway = false;
};

}  // namespace core
