#pragma once

#include <map>
#include <memory>

#include "frame/leaderboard.h"
#include "platform/leaderboards.h"

namespace services {

/// The best fruit-drop scores, from the platform's games service: the rows around the player and the top
/// ones, in one table by place. Only one load runs at a time, and it calls back only the latest caller.
class GamesServiceLeaderboard : public frame::ILeaderboard {
  public:
    explicit GamesServiceLeaderboard(std::unique_ptr<platform::ILeaderboards> leaderboards)
        : _leaderboards(std::move(leaderboards)) {}

    /// True after the first load that succeeded completely.
    bool IsInitialized() const override { return _isInitialized; }
    void Initialize(int preferLeaderboardLength, std::function<void(bool)> callback) override;
    void ShowLeaderboardInternalUI() override;
    void SendToLeaderboard(int value, std::function<void(bool)> callback) override;
    std::pair<std::vector<frame::LeaderboardUser>, frame::LeaderboardUser> GetLeaderboard() const override;

  private:
    struct Page {
        std::vector<frame::LeaderboardUser> Users;
        frame::LeaderboardUser Player;
    };
    using Done = std::function<void(const Page*)>;
    void LoadScores(int rowCount, platform::ILeaderboards::Start start, Done done);
    void TakeCentered(const Page& page);
    void Add(const std::vector<frame::LeaderboardUser>& users);
    void End(bool isSuccess);

    std::unique_ptr<platform::ILeaderboards> _leaderboards;
    bool _isInitialized = false, _isLoadingInProgress = false;
    frame::LeaderboardUser _mainUser;
    std::map<int, frame::LeaderboardUser> _usersByRating;
    std::function<void(bool)> _onInitialized;
};

}  // namespace services
