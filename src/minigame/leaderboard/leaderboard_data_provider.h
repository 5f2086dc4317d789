#pragma once

#include <string>
#include <vector>

#include "engine/sprite.h"

namespace minigame {

/// One row of the leaderboard as it is shown.
struct LeaderboardPlayerViewData {
    std::string Id;
    int PlaceIndex = 0;  ///< 1 is the first place.
    std::string Username;
    engine::Sprite Icon;
    int Score = 0;
    bool IsMainPlayer = false;
};

/// The pop-up's own copy of the table, ordered by place. A better score moves the player's row up here at
/// once, before the service knows it.
class LeaderboardDataProvider {
  public:
    using Rows = std::vector<LeaderboardPlayerViewData>;

    int Count() const { return int(_leaderboard.size()); }
    /// Null where there is none.
    const LeaderboardPlayerViewData* GetAt(int index) const;
    /// Skips players who are listed already. Returns how many were new.
    int AddRange(const Rows& rows);
    /// -1 for an unknown one.
    int FindIndexById(const std::string& id) const;
    Rows GetRange(int start, int count) const;
    /// The player only overtakes those with fewer points.
    void UpdateRatingForId(const std::string& id, int newScore);
    /// The first three places, the player, the next better one and those behind.
    Rows GetShown(const std::string& playerId) const;

  private:
    Rows _leaderboard;
};

}  // namespace minigame
