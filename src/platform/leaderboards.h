#pragma once

#include <functional>
#include <string>
#include <vector>

namespace platform {

/// The leaderboards of the platform's games service. Answers come on the main thread, at once or later.
class ILeaderboards {
  public:
    struct Score {
        std::string PlayerId;  ///< Empty: there is none.
        int Value = 0;
        int Rank = 0;  ///< 1 is the first place.
    };
    struct Page {
        bool IsSuccess = false;
        std::vector<Score> Scores;
        Score Player;
    };
    struct Profile {
        std::string Id, UserName;
    };
    enum class Start { TopScores, PlayerCentered };

    virtual ~ILeaderboards() = default;
    virtual void LoadScores(const std::string& board, Start start, int rowCount,
                            std::function<void(Page)> done) = 0;
    /// Loads the rows after a rank, or with a negative count those before it.
    virtual void LoadMoreScores(const std::string& board, int rank, int rowCount,
                                std::function<void(Page)> done) = 0;
    virtual void LoadProfiles(const std::vector<std::string>& playerIds,
                              std::function<void(std::vector<Profile>)> done) = 0;
    /// Changes the board only when the score is better than the player's best.
    virtual void ReportScore(const std::string& board, int value, std::function<void(bool)> done) = 0;
    /// The platform's own screen.
    virtual void ShowScreen(const std::string& board) = 0;
};

}  // namespace platform
