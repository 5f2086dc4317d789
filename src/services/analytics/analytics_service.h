#pragma once

#include <memory>
#include <string>

#include "frame/all_services.h"
#include "platform/ads.h"
#include "services/analytics/attribution_event_sender.h"
#include "services/publisher/vesk_analytics.h"

namespace services {

enum class MissionName { main, sticker_book, battlepass, endless_offer };
enum class TutorStep {
    merge,
    spawn,
    go_to_stick,
    stick_it,
    click_play,
    click_buy_energy,
    energy_merge,
    energy_collect
};
enum class UIAction { impression, item_clicked, item_skipped, imp_closed, clicked };
const char* Name(MissionName name);

/// A level as analytics name it. Its book holds the player's progress.
struct LevelMission {
    frame::LevelTypes LevelType = frame::LevelTypes::Merge;
    std::string LevelName;  ///< The name that players see.
    int LevelNumber = 0;
    std::string StickerBookId;
};

/// A live event's mission of one kind.
struct EventMission {
    services::MissionName MissionName = MissionName::main;
    std::string LevelName, StickerBookId;
    int MissionAttempt = 1, MissionId = 1;
};

/// Every part of the game reports here what happens, with one operation for each kind of event. This class
/// decides which services get the event, and keeps the few counters that events contain. Failures in lower
/// layers arrive by config::ErrorEvents.
class AnalyticsService : public frame::IService {
  public:
    explicit AnalyticsService(std::unique_ptr<platform::IAnalyticsBackend> backend);

    void SendGameStart();
    void SendAbCohortEvent(const std::string& experimentCohort, const std::string& experimentName);

    void SendLevelStart(const LevelMission& level);
    void SendLevelEnd(const LevelMission& level);
    /// Counts the merge and sends every 35th of a book.
    void SendStickerMerged(const LevelMission& level);
    void SendStickerMoveToTrash();
    void SendLevelCompleteCount(frame::LevelTypes levelType);
    void SendPowerUpUsage(const LevelMission& level, const std::string& powerUpName, int missionAttempt);

    void SendLevelCompleteCountToTrackers(int count);
    void SendRewardWatchedCount(int count);
    void SendInterstitialWatchedCount(int count);
    /// For an ad that has just appeared.
    void SendCustomAdImpressionEvent(const std::string& adUnitId, const platform::IAds::Impression& ad);
    /// Sends once that the player still plays after 90 days.
    void SendDay90(int levelCompleteCount) { _attribution.SendDay90(levelCompleteCount); }

    void SendEventStart(const EventMission& mission);
    void SendEventStep(const EventMission& mission);
    void SendEventEnd(const EventMission& mission);
    void SendEventFailed(const EventMission& mission);
    void SendBattlePassStart(const std::string& levelName, int collectedRewardsCount, bool isPurchased);
    void SendBattlePassStep(const std::string& levelName, int collectedRewardsCount, bool isPurchased);
    void SendBattlePassEnd(const std::string& levelName, int collectedRewardsCount, bool isPurchased);
    /// For events with data of their own. The name is sent unchanged.
    void SendLiveOpsStarted(const std::string& missionName, int missionId, int missionAttempt,
                            AdditionalData data);
    void SendLiveOpsStep(const std::string& missionName, int missionId, int missionAttempt,
                         AdditionalData data);
    void SendLiveOpsCompleted(const std::string& missionName, int missionId, int missionAttempt,
                              const Reward* reward, AdditionalData data);
    void SendLiveOpsFailed(const std::string& missionName, int missionId, int missionAttempt,
                           AdditionalData data);
    void SendEndlessOfferEventStart(const std::string& segment);
    void SendEndlessOfferEventStep(const std::string& segment, int stepCount, const std::string& stepName);

    /// Sent once for each step and postfix.
    void SendTutorMissionStart(TutorStep tutorStep, const std::string& postfix = "");
    void SendTutorMissionEnd(TutorStep tutorStep, const std::string& postfix = "");

    void SendShopEntered() { _vesk.ShopEntered("shop"); }
    void SendProductViewed(const std::string& productId, const std::string& productName,
                           const ImpressionAdditionalDataParameter& impression);
    void SendUIInteraction(UIAction uiAction, const std::string& uiName, const std::string& placement,
                           AnalyticPlacementType placementType,
                           const ImpressionAdditionalDataParameter* impression = nullptr);
    void SendEconomyEvent(const std::string& purchaseName, const Product& spent, const Product& received);
    void SendIAPPurchase(const std::string& productId, const Product::RealCurrency& price,
                         const Product& received) {
        _vesk.IAPPurchase(productId, {.realCurrency = price}, received);
    }
    void SetCurrencyBalance(const std::string& type, const std::string& name, int balance) {
        _vesk.SetCurrencyBalance(type, name, balance);
    }
    void AddDeveloperData(const std::string& name, const std::string& value) {
        _vesk.AddDeveloperData(name, value);
    }

    void SendError(const std::string& placement, const std::string& message);
    void SendCustomEvent(const std::string& eventName, const std::string& message);
    void SendCustomEventForVesk(const std::string& eventName, platform::AnalyticsValues data);
    /// Sends only while the remote settings work and ask for such reports.
    void SendErrorEvent(config::ErrorEventType errorEventType, const std::string& message);
    void ForceSendErrorEvent(config::ErrorEventType errorEventType, const std::string& message);

  private:
    void SendSecond(const char* name, platform::AnalyticsValues parameters);
    void SendToRemoteSettings(const std::string& name, platform::AnalyticsValues parameters = {});

    std::unique_ptr<platform::IAnalyticsBackend> _backend;
    VeskAnalytics _vesk;
    AttributionEventSender _attribution;
    engine::Connection _errorEvents, _levelsComplete;
};
/// The service is registered under this name.
using IAnalyticsService = AnalyticsService;

inline IAnalyticsService& Analytics() {
    return frame::Service<IAnalyticsService>();
}

}  // namespace services
