#pragma once

#include "frame/leaderboard.h"

/// The least that the rest of the game needs of features that have not moved in yet.
namespace app {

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
