/*
 * Keeps the permission in the preferences, and the scheduled notifications only in memory.
 */
#include "engine/log.h"
#include "engine/preferences.h"
#include "platform/notifications.h"

namespace platform {

namespace {
constexpr char PermissionKey[] = "test_notifications_allowed";
}

bool LocalNotifications::IsPermissionGranted() const {
    return engine::Preferences::GetInt(PermissionKey) == 1;
}

void LocalNotifications::RequestPermission(std::function<void(Answer)> answer) {
    Dialog([answer = std::move(answer)](Answer given) {
        // Stored before the caller hears of it, so IsPermissionGranted already agrees inside the
        // callback. Both kinds of denial become 0.
        engine::Preferences::SetInt(PermissionKey, given == Answer::Granted);
        answer(given);
    });
}

void LocalNotifications::Schedule(const Item& item) {
    engine::log::Info("Notification (local) on {}: {}: {}", item.ChannelId, item.Title, item.Text);
    _scheduled.push_back(item);
}

}  // namespace platform
