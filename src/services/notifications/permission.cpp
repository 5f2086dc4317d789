#include "engine/time.h"
#include "frame/moments.h"
#include "frame/time_utils.h"
#include "services/analytics/analytics_service.h"
#include "services/notifications/push_notifications_service.h"

namespace services {

using frame::Service;
using frame::TimeSave;

void PushNotificationsPermission::Initialize(config::ConditionWrapper showCondition,
                                             std::vector<int> dayDelays) {
    constexpr int DefaultAttempts = 10, DAYS_COUNT = 1;
    _showCondition = std::move(showCondition);
    _dayDelays = dayDelays.empty() ? std::vector<int>(DefaultAttempts, DAYS_COUNT) : std::move(dayDelays);
    _cachedLastShowed = frame::FromJson<TimeSave>(_lastShowed.Value());
}

bool PushNotificationsPermission::IsPermissionRequested() const {
    return _isRequested == 1 || Service<IPushNotificationsService>().IsPermissionGranted();
}

bool PushNotificationsPermission::TryAsk() {
    const int attempts = _attemptsCount;
    if (IsPermissionRequested() || !_showCondition.IsTrue() || attempts < 0 ||
        attempts >= int(_dayDelays.size()))
        return false;
    if (frame::SecondsSince(_cachedLastShowed) <
        double(_dayDelays[size_t(attempts)]) * engine::Time::SecondsInDay)
        return false;
    _attemptsCount = attempts + 1;
    return true;
}

void PushNotificationsPermission::OnPlayerConfirm() {
    SendAnswer("yes");
    _isRequested = 1;
    Service<IPushNotificationsService>().RequestPermission({});
}

void PushNotificationsPermission::OnPlayerCancel() {
    SendAnswer("no");
    _cachedLastShowed = frame::TimeUtils::NowTime();
    _lastShowed = frame::ToJson(_cachedLastShowed);
}

void PushNotificationsPermission::SendAnswer(const char* answer) const {
    Analytics().SendCustomEventForVesk("push_notification_request",
                                       {{"answer", answer}, {"attempt", _attemptsCount.Value()}});
}

}  // namespace services
