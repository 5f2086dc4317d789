#pragma once

#include <filesystem>

#include "platform/leaderboards.h"
#include "platform/settings.h"

namespace platform {

/// Stands in for the platform's leaderboards on the desktop: ten thousand players who don't exist, the same
/// at every start, and the real one among them as soon as there is a score. The best score of each board is a
/// file in the folder. Without a network nothing loads.
class LocalLeaderboards : public ILeaderboards {
  public:
    /// The member "Leaderboards" of platform.json.
    struct Behaviour {
        bool Fails = false;
        int Players = 10000;
        RECORD(Fails, Players)
    };
    explicit LocalLeaderboards(std::filesystem::path folder,
                               const Behaviour& behaviour = Settings<Behaviour>("Leaderboards"));

    void LoadScores(const std::string& board, Start start, int rowCount,
                    std::function<void(Page)> done) override;
    void LoadMoreScores(const std::string& board, int rank, int rowCount,
                        std::function<void(Page)> done) override;
    void LoadProfiles(const std::vector<std::string>& playerIds,
                      std::function<void(std::vector<Profile>)> done) override;
    void ReportScore(const std::string& board, int value, std::function<void(bool)> done) override;
    void ShowScreen(const std::string& board) override;

    /// Draws the platform's screen; a higher layer fills this in.
    static std::function<void(ILeaderboards& leaderboards, const std::string& board)> Screen;

  private:
    bool IsReachable() const;
    int Best(const std::string& board) const;
    /// The rows from the index on. The player has a row only with a score.
    Page Rows(const std::string& board, int first, int count) const;

    std::filesystem::path _folder;
    Behaviour _behaviour;
    std::vector<int> _scores;  ///< The other players' scores, the highest first.
};

}  // namespace platform
