#pragma once

#include "services/notifications/push_notifications_service.h"
#include "ui/window_pop_up.h"

namespace ui {

/// Asks nicely whether the player would like notifications. Only a yes leads on to the system's own question.
class PushNotificationsPermissionPopUp : public WindowPopUp {
  public:
    PushNotificationsPermissionPopUp() : WindowPopUp(frame::PopUpAutoShowBannerAndCurrency) {}
    void Build() override;
    /// Call it at each load, even before the pop-up was ever shown.
    void Initialize(config::ConditionWrapper showCondition, std::vector<int> dayDelays) {
        _permission.Initialize(std::move(showCondition), std::move(dayDelays));
    }
    /// Shows the pop-up if its rules allow it now.
    void TryShowPopUp();

  protected:
    void Close() override;

  private:
    void OnPlayerConfirm();
    services::PushNotificationsPermission _permission;
};

/// Lets the desktop ask as a phone's system does. Called once at start-up.
void DrawNotificationsDialog();

}  // namespace ui
