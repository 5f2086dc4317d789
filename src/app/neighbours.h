#pragma once

#include "frame/leaderboard.h"
#include "frame/push_notifications.h"

/// The least that the rest of the game needs of features that have not moved in yet.
namespace app {

/// A desktop without notifications: asking for the permission is fine, nothing ever appears.
class NoPushNotifications : public frame::IPushNotificationsService {
  public:
    bool IsInitialized() const override { return false; }
    bool IsPermissionGranted() const override { return _isPermissionGranted; }
    void Initialize(std::function<void(bool)> callback) override {
        if (callback) callback(false);
    }
    void RequestPermission(std::function<void(bool)> callback) override {
        _isPermissionGranted = true;
        if (callback) callback(true);
    }
    void ClearAllNotifications() override {}

  private:
    bool _isPermissionGranted = false;
};

/// A leaderboard that cannot be reached.
class NoLeaderboard : public frame::ILeaderboardService {
  public:
    bool IsInitialized() const override { return false; }
    void Initialize(int, std::function<void(bool)> callback) override {
        if (callback) callback(false);
    }
    void ShowLeaderboardInternalUI() override {}
    void SendToLeaderboard(int, std::function<void(bool)> callback) override {
        if (callback) callback(false);
    }
    std::pair<std::vector<frame::LeaderboardUser>, frame::LeaderboardUser> GetLeaderboard() const override {
        return {};
    }
};

}  // namespace app
