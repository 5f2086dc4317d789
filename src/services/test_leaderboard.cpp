#include "services/test_leaderboard.h"

#include <algorithm>
#include <map>

namespace services {

using frame::LeaderboardUser;

namespace {

constexpr char PlayerId[] = "player";

}  // namespace

TestLeaderboard::TestLeaderboard(engine::Random& random) {
    for (int i = 0; i < USERS_COUNT; ++i)
        _leaderboard.push_back({std::to_string(i), "User_" + std::to_string(i + 1), random.Range(1, 200), 0});
    _leaderboard.push_back({PlayerId, "Player", 0, 0});
    Rank();
}

void TestLeaderboard::Rank() {
    std::ranges::stable_sort(_leaderboard, std::greater(), &LeaderboardUser::Score);
    for (size_t i = 0; i < _leaderboard.size(); ++i) _leaderboard[i].Rating = int(i) + 1;
}

const LeaderboardUser& TestLeaderboard::Player() const {
    return *std::ranges::find(_leaderboard, PlayerId, &LeaderboardUser::Id);
}

TestLeaderboard::Users TestLeaderboard::Page(int first) const {
    const auto begin = _leaderboard.begin() + std::clamp(first, 0, int(_leaderboard.size()));
    return {begin, begin + std::min<std::ptrdiff_t>(GET_COUNT, _leaderboard.end() - begin)};
}

TestLeaderboard::Users TestLeaderboard::GetCentered() {
    const int first = std::max(Player().Rating - 1 - GET_COUNT / 2, 0);
    Users page = Page(first);
    _lastIndex = first + int(page.size());
    return page;
}

TestLeaderboard::Users TestLeaderboard::GetNext() {
    Users page = Page(_lastIndex);
    _lastIndex += int(page.size());
    return page;
}

TestLeaderboard::Users TestLeaderboard::GetPrevious() {
    _lastIndex = std::max(_lastIndex - GET_COUNT, 0);
    return Page(_lastIndex);
}

void TestLeaderboard::UpdateMainPlayerScore(int value) {
    std::ranges::find(_leaderboard, PlayerId, &LeaderboardUser::Id)->Score = value;
    Rank();
}

std::pair<std::vector<LeaderboardUser>, LeaderboardUser> EditorLeaderboard::GetLeaderboard() const {
    std::map<int, LeaderboardUser> byRating;
    for (const auto& page : {_leaderboard.GetTopScores(), _leaderboard.GetCentered()})
        for (const LeaderboardUser& user : page) byRating.emplace(user.Rating, user);
    LeaderboardUser player = _leaderboard.Player();
    player.Username = "YOU";
    std::vector<LeaderboardUser> users;
    for (const auto& [rating, user] : byRating) users.push_back(user.Id == player.Id ? player : user);
    return {users, player};
}

}  // namespace services
