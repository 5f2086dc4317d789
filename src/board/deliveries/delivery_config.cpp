#include "board/deliveries/delivery_config.h"

#include <algorithm>

#include "frame/data_extensions.h"

namespace board {

int SpeedUpSettings::CalculatePrice(double secondsLeft) const {
    return SecondsPerHard > 0 ? std::max(int(secondsLeft) / SecondsPerHard, 1) : 1;
}

int BubbleSettings::GetOpenBubblePrice(int stageIndex) const {
    constexpr int DefaultPrice = 50;
    const int* price = frame::GetOrNull(_openBubblePrices, stageIndex);
    return price ? *price : DefaultPrice;
}

int DeliveryConfig::GetOpeningPlayerLevel() const {
    const OpenLevelPreset* preset = config::FirstThatHolds(_openLevelPresets);
    return preset ? preset->PlayerLevel : _defaultOpenLevel;
}

const DeliverySettings* DeliveryConfig::TryGetDeliverySettings() const {
    const DeliveryPreset* preset = config::FirstThatHolds(_deliveryPresets);
    return preset ? &preset->DeliverySettings : nullptr;
}

}  // namespace board
