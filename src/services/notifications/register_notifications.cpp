#include <algorithm>
#include <map>

#include "config/remote_settings.h"
#include "engine/log.h"
#include "frame/time_utils.h"
#include "platform/device.h"
#include "services/notifications/fire_times.h"
#include "services/notifications/push_notifications_service.h"

namespace services {

using frame::TimeSave;

namespace {

TimeSave ToLocal(const TimeSave& utc) {
    const double date = utc.Date();
    return utc.AddSeconds(platform::Device::UtcOffset(int64_t(date)));
}

}  // namespace

void UTCNotification::ToLocalTime() {
    if (UTCFireTime || !FireTime.IsValid()) return;
    UTCFireTime = FireTime;
    FireTime = ToLocal(UTCFireTime);
}

std::vector<ParameterizedNotification> PickAllowed(std::vector<ParameterizedNotification> notifications,
                                                   int maxCount, double window, const TimeSave& anchor) {
    std::ranges::stable_sort(notifications, {}, &Notification::FireTime);
    std::map<int64_t, int> counts;
    std::erase_if(notifications, [&](const auto& notification) {
        const double fromAnchor = notification.FireTime.Date() - anchor.Date();
        int& count = counts[window > 0 ? int64_t(fromAnchor / window) : 0];
        if (count >= maxCount) return true;
        ++count;
        return false;
    });
    return notifications;
}

RegisterNotificationsWrapper::RegisterNotificationsWrapper(PushNotificationsService& service)
    : _service(service), _config(*config::GetConfig<PushNotificationsConfig>()) {}

void RegisterNotificationsWrapper::RegisterPushNotifications() {
    if (!_config.OnCondition.IsTrue() || !_service.IsPermissionGranted()) return;
    for (auto& notification : _config.Notifications) {
        if (!notification.RegisterCondition.IsTrue()) continue;
        notification.ToLocalTime();
        _service.AddNotification(notification);
    }

    const TimeSave now = TimeSave::FromDate(double(platform::Device::LocalTime()));
    std::vector<ParameterizedNotification> due;
    auto compute = [&](ParameterizedNotification notification) {
        for (const TimeSave& time : ComputeFireTimes(notification, NotificationSource(), now)) {
            notification.FireTime = time;
            due.push_back(notification);
        }
    };
    for (const auto& notification : _config.ParameterizedNotifications)
        if (notification.NotificationType != NotificationType::Offer &&
            notification.RegisterCondition.IsTrue())
            engine::log::Guard("notification", [&] { compute(notification); });
    if (_config.OffersNotificationsEnabled) {
        auto offer = _config.OfferNotification;
        offer.NotificationType = NotificationType::Offer;
        engine::log::Guard("offer notification", [&] { compute(offer); });
    }
    for (const auto& notification :
         PickAllowed(std::move(due), _config.CountPerPeriod, _config.PeriodSecondsLength,
                     ToLocal(frame::TimeUtils::NowTime())))
        _service.AddNotification(notification);
}

}  // namespace services
