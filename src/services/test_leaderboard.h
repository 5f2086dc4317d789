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
    /// The player in the middle, as far as the table goes.
    Users GetCentered();
    /// The pages after and before the one that was handed out last.
    Users GetNext();
    Users GetPrevious();

    const frame::LeaderboardUser& Player() const;
    /// Everyone moves to the place that the scores now give them.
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
