#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "frame/time_save.h"

namespace services {

/// What makes a notification due. See fire_times.h for when that is.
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
    frame::TimeSave FireTime;         ///< By the clock on the player's wall, once it is prepared.
    std::string _visualPresetId = "0";
    std::string BigPreviewName, SmallIconName;
    RECORD(RegisterCondition, Titles, FireTime, _visualPresetId, BigPreviewName, SmallIconName)

    const std::string& VisualPresetId() const {
        static const std::string first = "0";
        return _visualPresetId.empty() ? first : _visualPresetId;
    }
};

/// For one moment everywhere on earth.
struct UTCNotification : Notification {
    frame::TimeSave UTCFireTime;  ///< As it was configured, once it has been converted.
    /// Converts only once: when the player travels later, the notification keeps its local time.
    void ToLocalTime();
};

/// Its time follows from how the player's game stands.
struct ParameterizedNotification : Notification {
    services::NotificationType NotificationType = NotificationType::EnergyFull;
    std::string AdditionalData;
    RECORD_OF(Notification, NotificationType, AdditionalData)
};

struct PushNotificationsConfig {
    static constexpr char ConfigKey[] = "PushNotificationsConfig";
    config::ConditionWrapper OnCondition = config::ConditionWrapper::None();
    config::ConditionWrapper RequestPushNotificationPopUpShowCondition = config::ConditionWrapper::None();
    /// At most so many parameterized notifications in each period.
    int CountPerPeriod = 0;
    int PeriodSecondsLength = 0;
    std::vector<UTCNotification> Notifications;
    std::vector<ParameterizedNotification> ParameterizedNotifications;
    ParameterizedNotification OfferNotification;
    bool OffersNotificationsEnabled = false;
    std::vector<int> DayDelays;  ///< Before the player is asked for the permission again.
    RECORD(OnCondition, RequestPushNotificationPopUpShowCondition, CountPerPeriod, PeriodSecondsLength,
           Notifications, ParameterizedNotifications, OfferNotification, OffersNotificationsEnabled,
           DayDelays)
    USABLE(IsCount(CountPerPeriod), IsDuration(PeriodSecondsLength))
};

}  // namespace services
