#pragma once

#include <string>

#include "services/analytics/analytics_service.h"

namespace services {

/// Sends the analytics of story and big-sticker-book events about their board (main) and their book. The
/// board's step is sent with every 35th merge.
class LiveOpsEventAnalyticWrapper {
  public:
    explicit LiveOpsEventAnalyticWrapper(IAnalyticsService& analytics) : _analytics(analytics) {}

    void StartMain(const std::string& levelName, EnergyType energyType);
    void StepMain(const std::string& levelName, const std::string& stickerBookId, EnergyType energyType);
    void EndMain(const std::string& levelName, const std::string& stickerBookId, EnergyType energyType);
    void StartStickerBook(const std::string& levelName);
    void StepStickerBook(const std::string& levelName, const std::string& stickerBookId);
    void EndStickerBook(const std::string& levelName, const std::string& stickerBookId);

  private:
    IAnalyticsService& _analytics;
};

}  // namespace services
