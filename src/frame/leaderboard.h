#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "frame/all_services.h"

namespace frame {

struct LeaderboardUser {
    std::string Id, Username;
    int Score = 0;
    int Rating = 0;  ///< 1 is the first place.
};

/// The best scores of all players.
class ILeaderboard {
  public:
    virtual ~ILeaderboard() = default;
    virtual bool IsInitialized() const = 0;
    virtual void Initialize(int preferLeaderboardLength, std::function<void(bool)> callback) = 0;
    virtual void ShowLeaderboardInternalUI() = 0;
    virtual void SendToLeaderboard(int value, std::function<void(bool)> callback) = 0;
    /// All players by place, and this player.
    virtual std::pair<std::vector<LeaderboardUser>, LeaderboardUser> GetLeaderboard() const = 0;
};

class ILeaderboardService : public IService, public ILeaderboard {
  public:
    /// For testers: a small board of made-up players, which answers at once, in place of the platform's.
    virtual void SetSimulated(bool isSimulated) = 0;
    virtual bool IsSimulated() const = 0;
};

}  // namespace frame
