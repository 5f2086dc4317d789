#pragma once

#include <string>
#include <vector>

#include "config/condition.h"

namespace config {

/// How the configuration documents are downloaded.
struct JsonDownloaderConfig {
    std::vector<std::string> DownloadLinks;  ///< The file's name is appended directly.
    int SecondsTimeout = 0;                  ///< A request without a new byte for this long is given up.
    float DelayBetweenSwitchServers = 0.5f;
    int TryCount = 3;  ///< After the first attempt.
    RECORD(DownloadLinks, SecondsTimeout, DelayBetweenSwitchServers, TryCount)
    USABLE(AsDuration(SecondsTimeout), AsDuration(DelayBetweenSwitchServers), AsCount(TryCount))
};

/// Everything about downloads, those of the content packs first.
struct BackConfig {
    static constexpr char ConfigKey[] = "BackConfig";

    std::vector<std::string> BundleDownloadLinks;
    int MaxDownloadTryCount = 3;
    float DelayBetweenSwitchServers = 0.5f;
    bool IsDownloadBundleTimeoutEnabled = false;
    int DownloadBundleTimeout = 100;
    int PreDownloadLevelsCount = 7;
    int PreDownloadDeliveryLevelsCount = 2;
    int MaxPreviewCount = 22;
    ConditionWrapper PreDownloadLevelsCondition = ConditionWrapper::None();
    config::JsonDownloaderConfig JsonDownloaderConfig;
    bool IsRussianRegion = false;  ///< Chooses the sources of remote time.

    RECORD(BundleDownloadLinks, MaxDownloadTryCount, DelayBetweenSwitchServers,
           IsDownloadBundleTimeoutEnabled, DownloadBundleTimeout, PreDownloadLevelsCount,
           PreDownloadDeliveryLevelsCount, MaxPreviewCount, PreDownloadLevelsCondition, JsonDownloaderConfig,
           IsRussianRegion)
    USABLE(AsCount(MaxDownloadTryCount), AsDuration(DelayBetweenSwitchServers),
           AsDuration(DownloadBundleTimeout), AsCount(PreDownloadLevelsCount),
           AsCount(PreDownloadDeliveryLevelsCount), AsCount(MaxPreviewCount))
};

}  // namespace config
