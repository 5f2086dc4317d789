#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "frame/all_services.h"
#include "frame/saved.h"
#include "platform/notifications.h"
#include "services/notifications/notifications_config.h"

namespace services {

/// How a notification looks, by the preset id that it names.
struct AndroidNotificationPreset {
    std::string PresetId;
    bool UseSmallIcon = false, UsePreview = false, UseColor = false;
    engine::Color Color;
    platform::INotificationCenter::Importance Importance = platform::INotificationCenter::Importance::High;
};

/// Puts the game's notifications on the device. Newer systems ask the player first. A player who refuses for
/// good is never asked again.
class PushNotificationsService : public frame::IService {
  public:
    explicit PushNotificationsService(std::unique_ptr<platform::INotificationCenter> center);

    bool IsInitialized() const { return _isInitialized; }
    bool IsPermissionGranted() const { return _isPermissionGranted; }
    void Initialize(std::function<void(bool)> callback);
    void RequestPermission(std::function<void(bool)> callback);
    /// Nothing for a time that has passed.
    void AddNotification(const Notification& notification);
    void AddNotification(const ParameterizedNotification& notification);
    void ClearAllNotifications();
    /// For testers.
    std::string ToString() const;
    /// For testers: the first of the configuration, in five seconds.
    void ShowFirstNow();
    /// For testers: the desktop's lists what is scheduled.
    const platform::INotificationCenter& Center() const { return *_center; }

    /// Some makers' phones colour the game's icon by themselves and need no small one.
    static bool IsSupportsColorIcons(int sdk, const std::string& manufacturer, const std::string& model);

  private:
    /// The name is for the log.
    void Schedule(const Notification& notification, const std::string& name);

    std::unique_ptr<platform::INotificationCenter> _center;
    bool _isInitialized = false, _isPermissionGranted = false, _isCanUseColorSmallIcons = false;
    frame::SavedIntWrapper _deniedDontAskAgain{"NotificationsPermissionDeniedDontAskAgain"};
};

/// What it is registered under.
using IPushNotificationsService = PushNotificationsService;

/// Schedules everything that may call the player back; done each time the game is left, from how things stand
/// then. The configuration is that of the first time.
class RegisterNotificationsWrapper {
  public:
    explicit RegisterNotificationsWrapper(PushNotificationsService& service);
    void RegisterPushNotifications();

  private:
    PushNotificationsService& _service;
    PushNotificationsConfig _config;
};

/// The first so many of every period, counted from the anchor; without a period all times are one.
std::vector<ParameterizedNotification> PickAllowed(std::vector<ParameterizedNotification> notifications,
                                                   int maxCount, double window,
                                                   const frame::TimeSave& anchor);

/// When the game may ask, in a window of its own, whether the player would like notifications: at the first
/// chance, then so many days after each refusal, until all delays are used up.
class PushNotificationsPermission {
  public:
    /// No delays: ten of one day.
    void Initialize(config::ConditionWrapper showCondition, std::vector<int> dayDelays);
    /// Counts as an attempt.
    bool TryAsk();
    void OnPlayerConfirm();
    void OnPlayerCancel();

  private:
    bool IsPermissionRequested() const;
    void SendAnswer(const char* answer) const;

    config::ConditionWrapper _showCondition = config::ConditionWrapper::None();
    std::vector<int> _dayDelays;
    frame::TimeSave _cachedLastShowed;
    frame::SavedIntWrapper _isRequested{"IsPushNotificationsPermissionRequested"};
    frame::SavedStringWrapper _lastShowed{"PushNotificationsPermissionLastShowed"};
    frame::SavedIntWrapper _attemptsCount{"PushNotificationAttemptsCountKey"};
};

}  // namespace services
