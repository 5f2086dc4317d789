/*
 * Passes the leaderboard calls on to one of two implementations that it owns, through a pointer
 * that SetSimulated moves. Both exist for as long as the service does, so each keeps its own state
 * across a switch.
 */
#pragma once

#include "services/games_service_leaderboard.h"
#include "services/test_leaderboard.h"

namespace services {

/// The game's leaderboard: the platform's, unless a tester has chosen the simulated one.
class LeaderboardService : public frame::ILeaderboardService {
  public:
    explicit LeaderboardService(std::unique_ptr<platform::ILeaderboards> leaderboards)
        : _gamesService(std::move(leaderboards)) {}

    // After a switch IsInitialized answers for the other leaderboard, which may still need its own
    // Initialize. A load that the platform's one has begun goes on and still calls back.
    void SetSimulated(bool isSimulated) override {
        _leaderboard = &_gamesService;
        if (isSimulated) _leaderboard = &_simulated;
    }
    bool IsSimulated() const override { return _leaderboard == &_simulated; }

    bool IsInitialized() const override { return _leaderboard->IsInitialized(); }
    void Initialize(int preferLeaderboardLength, std::function<void(bool)> callback) override {
        _leaderboard->Initialize(preferLeaderboardLength, std::move(callback));
    }
    void ShowLeaderboardInternalUI() override { _leaderboard->ShowLeaderboardInternalUI(); }
    void SendToLeaderboard(int value, std::function<void(bool)> callback) override {
        _leaderboard->SendToLeaderboard(value, std::move(callback));
    }
    std::pair<std::vector<frame::LeaderboardUser>, frame::LeaderboardUser> GetLeaderboard() const override {
        return _leaderboard->GetLeaderboard();
    }

  private:
    GamesServiceLeaderboard _gamesService;
    EditorLeaderboard _simulated;
    // Points into this object itself, so the service has to stay where it was built.
    frame::ILeaderboard* _leaderboard = &_gamesService;
};

}  // namespace services
