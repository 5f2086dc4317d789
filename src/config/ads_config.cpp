#include "config/ads_config.h"

namespace config {

int AdInitialData::GetNoAdsMinLevelNumber() const {
    const auto* preset = FirstThatHolds(_noAdsMinLevelPresets);
    return preset ? preset->NoAdsMinLevelNumber : NoAdsMinLevelNumber;
}

int AdsDefaultGapConfiguration::GetGap() const {
    const auto* preset = FirstThatHolds(_presets);
    return preset ? preset->Seconds : 120;
}

const std::vector<IAPPayout>& AdBreakConfiguration::GetPayouts() const {
    const auto* preset = FirstThatHolds(_presets);
    return preset ? preset->AdBreakRewards : _defaultPayouts;
}

}  // namespace config
