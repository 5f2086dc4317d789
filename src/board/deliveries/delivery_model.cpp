#include "board/deliveries/delivery_model.h"

#include <algorithm>

#include "config/shipped_only.h"
#include "content/catalogue/level_configs_container.h"
#include "frame/constants.h"

namespace board {

DeliveryModel::DeliveryModel(std::shared_ptr<const DeliveryConfig> config,
                             content::ILevelConfigsContainer& catalogue, engine::Random& random)
    : _config(std::move(config)), _catalogue(catalogue), _random(random) {}

DeliveryState DeliveryModel::DeliveryState() const {
    using enum board::DeliveryState;
    if (frame::Constants::PlayerLevel() < _config->GetOpeningPlayerLevel()) return Locked;
    if (!_repository) return DeliveriesEnd;
    if (_repository->IsReadyToPlay()) return ReadyToPlay;
    if (_repository->IsDeliverySend()) return _repository->IsDeliveryEnd() ? ReadyToTakeReward : InProgress;
    return _repository->ReadyToSendCount() > 0 ? ReadyToSend : NotReadyToSend;
}

void DeliveryModel::UpdateSelectedDelivery() {
    const auto& ids = _catalogue.GetIds(content::IdsKey::Delivery);
    const auto chosen = std::ranges::find_if(
        ids, [this](const std::string& id) { return !_catalogue.GetRepository(id).IsStickerBookComplete(); });
    _settings = chosen == ids.end() ? nullptr : _config->TryGetDeliverySettings();
    if (!_settings) {
        // A trip under way stays stored and goes on with the next book.
        _repository.reset();
        return OnOutput.Raise({});
    }
    if (!_repository || _repository->Id() != *chosen) _repository.emplace(*chosen);
    const board::DeliveryState state = DeliveryState();
    if (state != DeliveryState::Locked && !_repository->IsStickerBookOpened())
        _repository->SetStickerBookOpened();
    OnOutput.Raise({.StickerBookId = *chosen,
                    .DeliveryState = state,
                    .SpeedUpSettings = _settings->SpeedUpSettings,
                    .RewardsSettings = _settings->RewardsSettings,
                    .ReadyToSendCount = _repository->ReadyToSendCount(),
                    .DeliveryIndex = int(chosen - ids.begin())});
}

bool DeliveryModel::IsOver() const {
    // Without settings for this player, deliveries only rest. The shipped catalogue doesn't know the books
    // that a server has added.
    return !config::UseShippedOnly && DeliveryState() == DeliveryState::DeliveriesEnd &&
           _config->TryGetDeliverySettings() && !_catalogue.GetIds(content::IdsKey::Delivery).empty();
}

int DeliveryModel::TakeItems() const {
    DeliveryRepository last(_catalogue.GetIds(content::IdsKey::Delivery).back());
    const int waiting = last.ReadyToSendCount(), items = waiting + last.IsDeliverySend();
    DeliveryGlobalRepository().IncrementReadyToSendCount(-waiting);
    last.ResetCurrentDeliverySendTime();
    return items;
}

void DeliveryModel::MarkDeliveryStarted() {
    _repository->DecrementReadyToSendCount();
    _repository->SetCurrentDeliverySendTime(
        float(_settings->ReturnTimeSettings.CalculateRandomDeliveryDuration(_random)));
    UpdateSelectedDelivery();
}

void DeliveryModel::SpeedUp(double seconds) {
    _repository->AddDeltaSecondsToStartTime(-seconds);
    UpdateSelectedDelivery();
}

}  // namespace board
