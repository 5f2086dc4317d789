#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "frame/time_save.h"

namespace services {

/// The event that makes a notification due. fire_times.h works out when that is.
enum class NotificationType {
    EnergyFull,
    EnergyFullBlue,
    BigStickerBookStart,
    PiggyBankStart,
    EndlessOfferStart,
    FruitDropStart,
    FlowersStart,
    BigStickerBookEndSoon,
    PiggyBankEndSoon,
    EndlessOfferEndSoon,
    FruitDropEndSoon,
    FlowersEndSoon,
    AnyEventEnd,
    PiggyBankPercentageFill,
    Offline,
    DayStart,
    PiggyBankFirstFill,
    DeliveryReadyToTakeRewards,
    Offer,
};

struct Notification {
    struct InfoWrapper {
        std::string Title, Description;
        RECORD(Title, Description)
    };

    config::ConditionWrapper RegisterCondition;
    std::vector<InfoWrapper> Titles;  ///< One of them is chosen each time.
    frame::TimeSave FireTime;         ///< In the player's local time, once the notification is prepared.
    std::string _visualPresetId = "0";
    std::string BigPreviewName, SmallIconName;
    RECORD(RegisterCondition, Titles, FireTime, _visualPresetId, BigPreviewName, SmallIconName)

    const std::string& VisualPresetId() const {
        static const std::string first = "0";
        return _visualPresetId.empty() ? first : _visualPresetId;
    }
};

/// Due at the same moment everywhere on earth.
struct UTCNotification : Notification {
    frame::TimeSave UTCFireTime;  ///< The configured time, after the conversion.
    /// Converts only once: when the player travels later, the notification keeps its local time.
    void ToLocalTime();
};

/// Its time depends on the state of the player's game.
struct ParameterizedNotification : Notification {
    services::NotificationType NotificationType = NotificationType::EnergyFull;
    std::string AdditionalData;
    RECORD_OF(Notification, NotificationType, AdditionalData)
};

struct PushNotificationsConfig {
    static constexpr char ConfigKey[] = "PushNotificationsConfig";
    config::ConditionWrapper OnCondition = config::ConditionWrapper::None();
    config::ConditionWrapper RequestPushNotificationPopUpShowCondition = config::ConditionWrapper::None();
    /// The most parameterized notifications in each period.
    int CountPerPeriod = 0;
    int PeriodSecondsLength = 0;
    std::vector<UTCNotification> Notifications;
    std::vector<ParameterizedNotification> ParameterizedNotifications;
    ParameterizedNotification OfferNotification;
    bool OffersNotificationsEnabled = false;
    std::vector<int> DayDelays;  ///< The waits before the player is asked for the permission again.
    RECORD(OnCondition, RequestPushNotificationPopUpShowCondition, CountPerPeriod, PeriodSecondsLength,
           Notifications, ParameterizedNotifications, OfferNotification, OffersNotificationsEnabled,
           DayDelays)
    USABLE(AsCount(CountPerPeriod), AsDuration(PeriodSecondsLength))
};

}  // namespace services
