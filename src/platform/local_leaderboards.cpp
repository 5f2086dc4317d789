/*
 * Builds pages of a leaderboard from one list of rival scores, sorted once in the constructor, and
 * merges the player's own row in when a page is made. Every board shares these rivals; only the
 * player's best score differs, and it is read from its file each time. Row indices count from 0
 * and ranks from 1, so the row at index i has rank i + 1. LoadScores and LoadMoreScores turn their
 * requests into an index range for Rows and answer before they return, with a default Page when
 * nothing is reachable.
 */
#include "platform/local_leaderboards.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>

#include "engine/random.h"
#include "platform/player_names.h"
#include "platform/reachability.h"

namespace platform {

namespace {

constexpr char PlayerId[] = "player";

}  // namespace

std::function<void(ILeaderboards&, const std::string&)> LocalLeaderboards::Screen;

LocalLeaderboards::LocalLeaderboards(std::filesystem::path folder, const Behaviour& behaviour)
    : _folder(std::move(folder)), _behaviour(behaviour) {
    engine::Random random(7);
    _scores.resize(size_t(std::max(behaviour.Players, 0)));
    // Most players have low scores, some good ones, and a handful play all the time.
    for (int& score : _scores) score = 20 + int(3000 * std::pow(random.Value(), 3.5f));
    std::ranges::sort(_scores, std::greater());
}

bool LocalLeaderboards::IsReachable() const {
    return IsNetworkEnabled() && !_behaviour.Fails;
}

// A missing file leaves 0, which counts as no score everywhere here.
int LocalLeaderboards::Best(const std::string& board) const {
    int best = 0;
    std::ifstream(_folder / (board + ".score")) >> best;
    return best;
}

ILeaderboards::Page LocalLeaderboards::Rows(const std::string& board, int first, int count) const {
    const int best = Best(board);
    // A rival who had the same score before the player stays ahead.
    const int player = int(std::ranges::lower_bound(_scores, best, std::greater_equal()) - _scores.begin());
    // With rivals 50, 40, 30 and a best of 40, the player gets index 2 and rank 3, and there are 4
    // rows.
    const int rows = int(_scores.size()) + (best > 0);
    Page page{true};
    if (best > 0) page.Player = {PlayerId, best, player + 1};
    const int last = std::min(first + count, rows);
    for (int i = std::max(first, 0); i < last; ++i) {
        if (best > 0 && i == player) {
            page.Scores.push_back(page.Player);
            continue;
        }
        // Rows below the player lie one further down than in _scores: in that example row 3 shows
        // _scores[2], which is 30.
        const int other = i - (best > 0 && i > player);
        page.Scores.push_back({std::to_string(other), _scores[size_t(other)], i + 1});
    }
    return page;
}

void LocalLeaderboards::LoadScores(const std::string& board, Start start, int rowCount,
                                   std::function<void(Page)> done) {
    if (!IsReachable()) return done({});
    if (start == Start::TopScores) return done(Rows(board, 0, rowCount));
    const int rows = int(_scores.size()) + (Best(board) > 0);
    // A player without a score sees the end of the board, where every player begins.
    const int player = Best(board) > 0 ? Rows(board, 0, 0).Player.Rank - 1 : rows;
    // The clamp keeps the page full at both ends. With 10000 rows, 20 wanted and no score, 10000 -
    // 10 is cut to 9980, so the last 20 rows appear.
    done(Rows(board, std::clamp(player - rowCount / 2, 0, std::max(rows - rowCount, 0)), rowCount));
}

void LocalLeaderboards::LoadMoreScores(const std::string& board, int rank, int rowCount,
                                       std::function<void(Page)> done) {
    if (!IsReachable()) return done({});
    if (rowCount >= 0) return done(Rows(board, rank, rowCount));
    // A negative count asks for the rows above the rank. Rank 11 with -5 gives indices 5 to 9,
    // which are ranks 6 to 10; near the top there are fewer.
    const int first = std::max(rank - 1 + rowCount, 0);
    done(Rows(board, first, rank - 1 - first));
}

void LocalLeaderboards::LoadProfiles(const std::vector<std::string>& playerIds,
                                     std::function<void(std::vector<Profile>)> done) {
    const auto& names = PlayerNames();
    std::vector<Profile> profiles;
    for (const auto& id : playerIds) {
        size_t number = 0;
        std::from_chars(id.data(), id.data() + id.size(), number);
        // A rival's id is its index in _scores. 31 shares no factor with the 1,440 names, so
        // neighbours get entries far apart and the list is used up before an entry repeats.
        profiles.push_back({id, id == PlayerId ? "You" : names[number * 31 % names.size()]});
    }
    done(std::move(profiles));
}

void LocalLeaderboards::ReportScore(const std::string& board, int value, std::function<void(bool)> done) {
    bool isStored = IsReachable();
    if (isStored && value > Best(board)) {
        std::error_code error;
        std::filesystem::create_directories(_folder, error);
        std::ofstream file(_folder / (board + ".score"));
        file << value;
        // Buffered text may fail to be written only on closing, so the result is read after that.
        // A score that beats nothing also counts as stored.
        file.close();
        isStored = bool(file);
    }
    if (done) done(isStored);
}

void LocalLeaderboards::ShowScreen(const std::string& board) {
    if (Screen) Screen(*this, board);
}

}  // namespace platform
