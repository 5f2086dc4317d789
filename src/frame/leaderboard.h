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
class ILeaderboardService : public IService {
  public:
    virtual bool IsInitialized() const = 0;
    virtual void Initialize(int preferLeaderboardLength, std::function<void(bool)> callback) = 0;
    virtual void ShowLeaderboardInternalUI() = 0;
    virtual void SendToLeaderboard(int value, std::function<void(bool)> callback) = 0;
    /// Everyone by place, and the player.
    virtual std::pair<std::vector<LeaderboardUser>, LeaderboardUser> GetLeaderboard() const = 0;
};

}  // namespace frame
