#include "core/deliveries/delivery_engine.h"

#include "board/animations.h"
#include "board/board.h"
#include "board/drops/custom_emitter.h"
#include "board/drops/delivery_stickers.h"
#include "board/emitters/emit_calculator.h"
#include "board/emitters/emitters_handler.h"
#include "board/sticker.h"
#include "config/gameplay_access.h"
#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "content/catalogue/sticker_books_informer.h"
#include "content/packs/level_data_loader.h"
#include "core/deliveries/delivery_rewards_pop_up.h"
#include "core/deliveries/delivery_skins.h"
#include "core/deliveries/delivery_view.h"
#include "economy/currency/currency_storage.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "engine/stage.h"
#include "frame/audio_service.h"
#include "profile/player_info_provider.h"

namespace core {

using namespace engine;
using board::Sticker;
using frame::Service;
namespace Placements = economy::CurrencyPlacements;

namespace {

DeliveryRewards DrawRewards(const board::RewardsSettings& settings) {
    DeliveryRewards rewards{
        .StickersCount = Random::Shared().Range(settings.MinStickersDrop, settings.MaxStickersDrop + 1)};
    for (economy::RangeIAPPayout payout : settings.OtherRewards) {
        payout.CalculateAmount();
        rewards.Payouts.push_back(payout);
    }
    return rewards;
}

}  // namespace

DeliveryEngine::DeliveryEngine(std::string deliveryId)
    : _deliveryId(std::move(deliveryId)),
      _config(config::GetConfig<board::DeliveryConfig>()),
      _model(_config, content::Catalogue()),
      _skin(&GetDeliverySkin(0)) {
    _model.OnOutput.SubscribeForever(
        [this](const board::DeliveryModelOutput& output) { ShowOutput(output); });
    _model.UpdateSelectedDelivery();
}

void DeliveryEngine::Initialize(board::Board& board, board::EmittersHandler& emitters,
                                board::EmitCalculator& calculator, DeliveryView& view) {
    _board = board;
    _emitters = emitters;
    _calculator = &calculator;
    _view = view;
    _rewardsPopUp = Service<frame::IPopUpService>().GetPopUp<DeliveryRewardsPopUp>();
    if (!_deliveryId.empty()) OpenBook();

    view.OnSendButtonClicked.SubscribeForever([this] { Send(); });
    view.OnTakeRewardsClicked.SubscribeForever([this] { ShowRewards(); });
    view.OnTimeEnd.SubscribeForever([this] {
        frame::PlaySound(frame::KindOfSound::DeliveryBack);
        _model.UpdateSelectedDelivery();
    });
    view.OnSpeedUpForHardButtonClicked.SubscribeForever([this] { SpeedUpForHard(); });
    view.OnSpeedUpForRewardButtonClicked.SubscribeForever([this] { SpeedUpForReward(); });
    view.OnSpeedUpForFreeButtonClicked.SubscribeForever([this] { SpeedUpForFree(); });
    Keep(_rewardsPopUp->OnPopUpOpen.Subscribe([this](frame::PopUp&) { OnRewardsPopUpShow.Raise(); }));
    Keep(_rewardsPopUp->OnTakeRewards.Subscribe(
        [this](const DeliveryRewards& rewards) { TakeRewards(rewards); }));
    Keep(Service<profile::IPlayerInfoProvider>().Changed.Subscribe([this] { HandleLevel(); }));

    Keep(board.Events.OnStickerSpawn.Subscribe([this](Sticker& sticker) {
        if (IsOfBook(sticker))
            _board->Animations().FlyToTop(sticker, Vec2(0), sticker.GetNode().WorldPosition());
    }));
    Keep(board.Events.OnMerge.Subscribe([this](Sticker& merged) {
        if (board::IsFinishedDeliveryItem(merged)) HandleStickerMerge(merged);
    }));
    Keep(board.Events.OnCollect.Subscribe([this](Sticker& sticker) {
        if (!IsOfBook(sticker)) return;
        _view->ShowProgressBar();
        _model.UpdateSelectedDelivery();
        TryDeleteDeliveryStickers();
    }));
    _model.UpdateSelectedDelivery();
}

void DeliveryEngine::PayForItemsLeft(const std::string& boardSaveKey) {
    if (!_model.IsOver()) return;
    const auto onBoard =
        board::ActiveStickersSaver(boardSaveKey).TakeOut([](const board::ActiveStickerInfo& sticker) {
            const auto* kind = board::CustomEmitter::OwnedKind(sticker);
            return kind && board::IsDeliveryItem(*kind);
        });
    constexpr int Most = 1000;
    const int items = std::min(economy::SafeSum(_model.TakeItems(), int64_t(onBoard.size())), Most);
    economy::Payouts payouts;
    for (int i = 0; i < items; ++i)
        std::ranges::move(DrawRewards(_config->TryGetDeliverySettings()->RewardsSettings).Payouts,
                          std::back_inserter(payouts));
    if (payouts.empty()) return;
    payouts = economy::Rewards().MergePayouts(payouts);
    Service<economy::IIAPService>().GrantOnBoard(payouts, Placements::DeliveryTakeRewards);
}

void DeliveryEngine::OnDestroyed() {
    // The next visit shows the rewards again.
    if (_rewardsPopUp && _rewardsPopUp->IsOpen()) _rewardsPopUp->HidePopUp();
}

void DeliveryEngine::OpenBook() {
    _calculator->SetDeliveryId(_deliveryId);
    _emitter = _emitters->CreateEmitter(_view->Back());
    _emitters->InsertEmitter(*_emitter, _deliveryId);
}

void DeliveryEngine::HandleLevel() {
    if (!_deliveryId.empty() || _bringing.IsRunning()) return;
    _model.UpdateSelectedDelivery();
    using enum board::DeliveryState;
    const board::DeliveryState state = _model.DeliveryState();
    if (state != Locked && state != DeliveriesEnd) _bringing = Run(BringBook(_model.SelectedStickerBookId()));
}

Routine DeliveryEngine::BringBook(std::string stickerBookId) {
    Routine loading = Service<content::ILevelDataLoader>().DownloadLevels(
        {content::Catalogue().GetInfo(stickerBookId)}, {});
    co_await std::move(loading);
    if (!content::Books().IsStickerBookDownloaded(stickerBookId)) co_return;
    _deliveryId = std::move(stickerBookId);
    OpenBook();
    _model.UpdateSelectedDelivery();
}

bool DeliveryEngine::IsOfBook(const Sticker& sticker) const {
    return !_deliveryId.empty() && sticker.StickerBookId() == _deliveryId;
}

// --- What the board asks ---

board::DeliveryState DeliveryEngine::DeliveryState() const {
    using enum board::DeliveryState;
    const board::DeliveryState state = _model.DeliveryState();
    return state != DeliveriesEnd && _model.SelectedStickerBookId() != _deliveryId ? Locked : state;
}

bool DeliveryEngine::IsReady() const {
    using enum board::DeliveryState;
    const board::DeliveryState state = DeliveryState();
    return state != Locked && state != DeliveriesEnd;
}

bool DeliveryEngine::IsWantingItems() const {
    if (!IsReady() || !_emitter || _emitter->Model().IsEmpty()) return false;
    auto& books = content::Books();
    const auto book = books.GetRepository(_deliveryId);
    return books.IsStickerBookDownloaded(_deliveryId) && !book.IsStickerBookComplete() &&
           book.OpenedStickersCount() < book.StickersCount();
}

board::DeliveryStickerData DeliveryEngine::FetchActualDeliveryStickerData() const {
    board::DeliveryStickerData data = _skin->Unpack();
    data.BubbleSettings = _model.Settings().BubbleSettings;
    return data;
}

void DeliveryEngine::HandleStickerMerge(Sticker& sticker) {
    if (IsReady()) {
        _model.IncrementDeliveriesCount();
        _view->AnimateSticker(_board->Animations(), sticker, [engine = Ref<DeliveryEngine>(*this)] {
            if (!engine) return;
            frame::PlaySound(frame::KindOfSound::CollectSticker);
            engine->_model.UpdateSelectedDelivery();
            engine->OnCollectDeliverySticker.Raise();
        });
    }
    sticker.DestroySticker();
}

void DeliveryEngine::TryDeleteDeliveryStickers() {
    if (DeliveryState() != board::DeliveryState::ReadyToPlay) return;
    for (Sticker* sticker : _board->Stickers().GetStickers(_deliveryId))
        if (_board->Stickers().Contains(*sticker)) sticker->DestroySticker();
}

// --- What the player does ---

void DeliveryEngine::ShowOutput(const board::DeliveryModelOutput& output) {
    _skin = &GetDeliverySkin(output.DeliveryIndex);
    if (!_view) return;
    DeliveryViewData data{.Output = output,
                          .Skin = _skin,
                          .SecondsUntilEnd = [this] { return _model.SecondsUntilDeliveryEnd(); },
                          .LevelCountWhenOpen = _config->GetOpeningPlayerLevel()};
    // As long as its book is loading, a delivery is locked.
    if (!output.StickerBookId.empty()) data.Output.DeliveryState = DeliveryState();
    _view->UpdateConfig(data);
}

void DeliveryEngine::Send() {
    if (DeliveryState() != board::DeliveryState::ReadyToSend) return;
    _model.MarkDeliveryStarted();
    frame::PlaySound(frame::KindOfSound::DeliverySent);
    OnSend.Raise();
}

void DeliveryEngine::SpeedUpForHard() {
    if (DeliveryState() != board::DeliveryState::InProgress) return;
    const int price = _model.Settings().SpeedUpSettings.CalculatePrice(_model.SecondsUntilDeliveryEnd());
    if (economy::PayGems(price, Placements::DeliverySpeedUp, {}, economy::TooFewGems::Shop)) EndTrip();
}

void DeliveryEngine::SpeedUpForReward() {
    if (DeliveryState() != board::DeliveryState::InProgress) return;
    const auto seconds = _model.Settings().SpeedUpSettings.SecondsPerReward;
    economy::WatchAd(config::AdRewardPlacement::delivery_speed_up, {},
                     [engine = Ref(*this), seconds, bookId = _model.SelectedStickerBookId()] {
                         board::DeliveryRepository trip(bookId);
                         if (trip.IsDeliverySend()) trip.AddDeltaSecondsToStartTime(-double(seconds));
                         if (engine) engine->ForceUpdate();
                     });
}

void DeliveryEngine::SpeedUpForFree() {
    if (DeliveryState() != board::DeliveryState::InProgress) return;
    OnSpeedUpButtonClicked.Raise();
    EndTrip();
}

void DeliveryEngine::EndTrip() {
    _model.SpeedUp(_model.SecondsUntilDeliveryEnd() + 1);
}

void DeliveryEngine::ShowRewards() {
    if (DeliveryState() != board::DeliveryState::ReadyToTakeReward || _rewardsPopUp->IsOpen()) return;
    DeliveryRewards rewards = DrawRewards(_model.Settings().RewardsSettings);
    // What a book still has is known once it is on the device. Until then its stickers are owed.
    if (content::Books().IsStickerBookDownloaded(_deliveryId))
        rewards.MostStickers =
            std::max(_calculator->GeneratePool(_deliveryId).Count() - DeliveryStickersToGive, 0);
    rewards.StickersCount = std::min(rewards.StickersCount, rewards.MostStickers);
    _rewardsPopUp->ShowPopUp(*_skin, _deliveryId, rewards,
                             _config->IsDoubleItForHard ? std::max(_config->HardCount, 1) : 0);
}

void DeliveryEngine::TakeRewards(const DeliveryRewards& rewards) {
    if (DeliveryState() != board::DeliveryState::ReadyToTakeReward) return;
    _model.MarkRewardsReceived();
    _model.UpdateSelectedDelivery();
    DeliveryStickersToGive += rewards.StickersCount;
    economy::Rewards().HandlePayouts(rewards.Payouts, Placements::DeliveryTakeRewards);
    if (!_giving.IsRunning()) _giving = Run(GiveStickers());
}

void DeliveryEngine::GiveWaitingStickers() {
    if (DeliveryStickersToGive > 0 && !_giving.IsRunning()) _giving = Run(GiveStickers());
}

Routine DeliveryEngine::GiveStickers() {
    // The stickers fall after the window has closed, so that the player sees them.
    while (_rewardsPopUp->IsOpen()) co_await NextFrame();
    while (DeliveryStickersToGive > 0 && _emitter && !_emitter->Model().IsClosed()) {
        // A book without further stickers ends the debt.
        DeliveryStickersToGive = _emitter->Model().Emit() ? DeliveryStickersToGive - 1 : 0;
        co_await NextFrame();
    }
    OnRewardsTaken.Raise();
}

void ConnectDeliveries(economy::PayoutHandler& payouts) {
    payouts[economy::IAPPayoutType::delivery].Grant = [](const economy::IAPPayout& payout, auto&) {
        board::DeliveryGlobalRepository().IncrementReadyToSendCount(std::max(payout.Amount, 0));
        if (auto* engine = Stage::Scene().GetInChildren<DeliveryEngine>()) engine->ForceUpdate();
    };
    config::GameAttributeValues::Register(config::AttributeNames::DeliveriesCount,
                                          [] { return board::DeliveryGlobalRepository().DeliveriesCount(); });
}

}  // namespace core
