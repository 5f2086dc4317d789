/*
 * Loads scores in two steps and keeps them in one table by rating. Initialize asks for the rows
 * around the player and, once they are in, for the top rows. LoadScores gives each page its user
 * names before it passes the page on, and null stands for failure. End closes the load on every
 * path and answers the caller. The pending answers hold a plain pointer to this object, so it has
 * to outlive them.
 */
#include "services/games_service_leaderboard.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/log.h"

namespace services {

using frame::LeaderboardUser;
using platform::ILeaderboards;

namespace {

constexpr char Board[] = "fruit_drop_best";

LeaderboardUser ToUser(const ILeaderboards::Score& score) {
    // "User" stands in until a profile with the same id brings the real name.
    return {score.PlayerId, score.PlayerId.empty() ? "" : "User", score.Value, score.Rank};
}

std::string ToText(const std::vector<LeaderboardUser>& users) {
    std::string text = fmt::format("users count {}", users.size());
    for (const auto& user : users)
        text += fmt::format("\n | {} {} {} {} |", user.Rating, user.Score, user.Username, user.Id);
    return text;
}

}  // namespace

void GamesServiceLeaderboard::Initialize(int preferLeaderboardLength, std::function<void(bool)> callback) {
    // Stored before the check below, so a call during a load takes over its answer. Its row count
    // is ignored, as the running load keeps its own.
    _onInitialized = std::move(callback);
    if (std::exchange(_isLoadingInProgress, true)) return;
    _usersByRating.clear();
    LoadScores(preferLeaderboardLength, ILeaderboards::Start::PlayerCentered,
               [this, preferLeaderboardLength](const Page* centered) {
                   if (!centered) return End(false);
                   TakeCentered(*centered);
                   LoadScores(preferLeaderboardLength, ILeaderboards::Start::TopScores,
                              [this](const Page* top) {
                                  // The rows around the player are in the table already and win a
                                  // shared place. They also stay there if this second step fails.
                                  if (top) Add(top->Users);
                                  End(top);
                              });
               });
}

void GamesServiceLeaderboard::TakeCentered(const Page& page) {
    Add(page.Users);
    _mainUser = page.Player;
    if (!_mainUser.Id.empty() && std::ranges::count(page.Users, _mainUser.Id, &LeaderboardUser::Id)) return;
    // A player without a place yet stands below the rows that were loaded.
    int lowest = 0;
    // Loaded places 4, 5 and 6 put the player at 7; without any rows it is 1.
    for (const auto& user : page.Users) lowest = std::max(lowest, user.Rating);
    _mainUser = {"player_you", "YOU", 0, lowest + 1};
    Add({_mainUser});
}

void GamesServiceLeaderboard::LoadScores(int rowCount, ILeaderboards::Start start, Done done) {
    auto take = [this, done](const ILeaderboards::Page& loaded) {
        if (!loaded.IsSuccess) return done(nullptr);
        Page page{{}, ToUser(loaded.Player)};
        std::vector<std::string> ids;
        for (const auto& score : loaded.Scores) {
            page.Users.push_back(ToUser(score));
            if (!score.PlayerId.empty()) ids.push_back(score.PlayerId);
        }
        // Equal places keep the order in which they arrived, which decides whom Add keeps.
        std::ranges::stable_sort(page.Users, {}, &LeaderboardUser::Rating);
        _leaderboards->LoadProfiles(
            ids, [page, done](const std::vector<ILeaderboards::Profile>& profiles) mutable {
                for (const auto& profile : profiles) {
                    auto user = std::ranges::find(page.Users, profile.Id, &LeaderboardUser::Id);
                    if (!profile.Id.empty() && user != page.Users.end())
                        user->Username = profile.UserName;
                    else
                        engine::log::Warning("UserProfile error");
                }
                engine::log::Info("Leaderboard scores fetched: true {}", ToText(page.Users));
                engine::log::Info("Player: {}", ToText({page.Player}));
                // The page lives in this callback, so the receiver must copy what it wants to
                // keep.
                done(&page);
            });
    };
    const bool isStarted = engine::log::Guard(
        "Leaderboard scores", [&] { _leaderboards->LoadScores(Board, start, rowCount, take); });
    // Without this answer the loading flag would stay set, and no later Initialize could start a
    // load.
    if (!isStarted) done(nullptr);
}

void GamesServiceLeaderboard::Add(const std::vector<LeaderboardUser>& users) {
    // When two players share a place, the table keeps the first.
    for (const auto& user : users) _usersByRating.emplace(user.Rating, user);
}

void GamesServiceLeaderboard::End(bool isSuccess) {
    if (!isSuccess) engine::log::Info("Leaderboard scores fetched: false");
    // The flag is cleared and the callback taken out before it runs, so it may call Initialize
    // again at once.
    _isLoadingInProgress = false;
    // A later failure doesn't take back an earlier success.
    _isInitialized |= isSuccess;
    if (auto done = std::exchange(_onInitialized, nullptr)) done(isSuccess);
}

std::pair<std::vector<LeaderboardUser>, LeaderboardUser> GamesServiceLeaderboard::GetLeaderboard() const {
    std::vector<LeaderboardUser> users;
    for (const auto& [rating, user] : _usersByRating) users.push_back(user);
    return {users, _mainUser};
}

void GamesServiceLeaderboard::SendToLeaderboard(int value, std::function<void(bool)> callback) {
    _leaderboards->ReportScore(Board, value, std::move(callback));
}

void GamesServiceLeaderboard::ShowLeaderboardInternalUI() {
    _leaderboards->ShowScreen(Board);
}

}  // namespace services
