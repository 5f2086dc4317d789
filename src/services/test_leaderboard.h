#pragma once

#include "engine/random.h"
#include "frame/leaderboard.h"

namespace services {

/// Two hundred made-up players with scores of their own, and the player among them.
class TestLeaderboard {
  public:
    using Users = std::vector<frame::LeaderboardUser>;
    static constexpr int USERS_COUNT = 200, GET_COUNT = 15;
    explicit TestLeaderboard(engine::Random& random);

    Users GetTopScores() const { return Page(0); }
    /// The rows around the player, who is in the middle unless the table ends there.
    Users GetCentered();
    /// The pages after and before the last returned one.
    Users GetNext();
    Users GetPrevious();

    const frame::LeaderboardUser& Player() const;
    /// Changes the player's score and sorts the table anew.
    void UpdateMainPlayerScore(int value);

  private:
    Users Page(int first) const;
    void Rank();
    Users _leaderboard;
    int _lastIndex = 0;
};

/// Answers from a TestLeaderboard, at once.
class EditorLeaderboard : public frame::ILeaderboard {
  public:
    bool IsInitialized() const override { return true; }
    void Initialize(int, std::function<void(bool)> callback) override {
        if (callback) callback(true);
    }
    void ShowLeaderboardInternalUI() override {}
    void SendToLeaderboard(int value, std::function<void(bool)>) override {
        _leaderboard.UpdateMainPlayerScore(value);
    }
    std::pair<std::vector<frame::LeaderboardUser>, frame::LeaderboardUser> GetLeaderboard() const override;

  private:
    mutable TestLeaderboard _leaderboard{engine::Random::Shared()};
};

}  // namespace services
