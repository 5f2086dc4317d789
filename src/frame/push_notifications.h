#pragma once

#include <functional>

#include "frame/all_services.h"

namespace frame {

/// The system's notifications, as far as the start of the game deals with them.
class IPushNotificationsService : public IService {
  public:
    virtual bool IsInitialized() const = 0;
    virtual bool IsPermissionGranted() const = 0;
    virtual void Initialize(std::function<void(bool)> callback) = 0;
    virtual void RequestPermission(std::function<void(bool)> callback) = 0;
    virtual void ClearAllNotifications() = 0;
};

}  // namespace frame
