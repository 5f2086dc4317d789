#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/ref.h"
#include "frame/all_services.h"
#include "frame/saved.h"
#include "platform/notifications.h"
#include "services/notifications/notifications_config.h"

namespace services {

/// The look of a notification, which names it by the preset's id.
struct AndroidNotificationPreset {
    std::string PresetId;
    bool UseSmallIcon = false, UsePreview = false, UseColor = false;
    engine::Color Color;
    platform::INotificationCenter::Importance Importance = platform::INotificationCenter::Importance::High;
};

/// Puts the game's notifications on the device. Newer systems ask the player first. A player who refuses for
/// good is never asked again.
class PushNotificationsService : public frame::IService, public engine::Object {
  public:
    explicit PushNotificationsService(std::unique_ptr<platform::INotificationCenter> center);

    bool IsInitialized() const { return _isInitialized; }
    bool IsPermissionGranted() const { return _isPermissionGranted; }
    void Initialize(std::function<void(bool)> callback);
    void RequestPermission(std::function<void(bool)> callback);
    /// Ignores a notification whose time has passed.
    void AddNotification(const Notification& notification);
    void AddNotification(const ParameterizedNotification& notification);
    void ClearAllNotifications();
    /// For testers.
    std::string ToString() const;
    /// For testers: shows the first configured notification in five seconds.
    void ShowFirstNow();
    /// For testers: the desktop's center lists the scheduled notifications.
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

/// The service is registered under this name.
using IPushNotificationsService = PushNotificationsService;

/// Schedules all notifications. The game does so each time the player leaves it, by its state at that moment.
/// The configuration is read only the first time.
class RegisterNotificationsWrapper {
  public:
    explicit RegisterNotificationsWrapper(PushNotificationsService& service);
    void RegisterPushNotifications();

  private:
    PushNotificationsService& _service;
    PushNotificationsConfig _config;
};

/// The first `CountPerPeriod` of every period, counted from the anchor. Without a period all times are one
/// period.
std::vector<ParameterizedNotification> PickAllowed(std::vector<ParameterizedNotification> notifications,
                                                   int maxCount, double window,
                                                   const frame::TimeSave& anchor);

/// Decides when the game's own window may ask whether the player would like notifications: at the first
/// chance, then after each refusal when the next delay has passed, until all delays are used up.
class PushNotificationsPermission {
  public:
    /// An empty list stands for ten delays of one day.
    void Initialize(config::ConditionWrapper showCondition, std::vector<int> dayDelays);
    /// True when the game may ask now. That counts as an attempt.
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
