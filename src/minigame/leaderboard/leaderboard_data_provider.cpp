/*
 * Holds leaderboard rows sorted by place, with no id twice, and cuts out the part to show.
 * AddRange sets up that order, and UpdateRatingForId keeps it by moving one row and renumbering
 * those it passes. GetShown relies on it when it joins the top places with the player's
 * neighbours.
 */
#include "minigame/leaderboard/leaderboard_data_provider.h"

#include <algorithm>
#include <utility>

#include "frame/data_extensions.h"

namespace minigame {

namespace {

constexpr int TopCount = 3, NearCount = 6;

}  // namespace

const LeaderboardPlayerViewData* LeaderboardDataProvider::GetAt(int index) const {
    return frame::GetOrNull(_leaderboard, index);
}

int LeaderboardDataProvider::AddRange(const Rows& rows) {
    const int before = Count();
    // Looks through the rows added a moment ago as well, so an id that comes twice in one batch is
    // taken once, and the first one counts.
    for (const auto& row : rows)
        if (FindIndexById(row.Id) < 0) _leaderboard.push_back(row);
    std::ranges::stable_sort(_leaderboard, {}, &LeaderboardPlayerViewData::PlaceIndex);
    return Count() - before;
}

int LeaderboardDataProvider::FindIndexById(const std::string& id) const {
    const auto found = std::ranges::find(_leaderboard, id, &LeaderboardPlayerViewData::Id);
    return found == _leaderboard.end() ? -1 : int(found - _leaderboard.begin());
}

LeaderboardDataProvider::Rows LeaderboardDataProvider::GetRange(int start, int count) const {
    // The end is worked out from the unclamped start: start -2 with count 3 gives row 0 alone. A
    // negative count gives no rows.
    const int first = std::clamp(start, 0, Count()), last = std::clamp(start + count, first, Count());
    return {_leaderboard.begin() + first, _leaderboard.begin() + last};
}

void LeaderboardDataProvider::UpdateRatingForId(const std::string& id, int newScore) {
    const int index = FindIndexById(id);
    if (index < 0) return;
    const auto player = _leaderboard.begin() + index;
    // The new score is stored in any case, but a row whose score didn't rise stays where it is.
    if (std::exchange(player->Score, newScore) >= newScore) return;
    // Stops at an equal score, so a tie doesn't overtake. With scores 90, 70, 50, 40, a rise from
    // 40 to 75 stops at the 70.
    auto overtaken = player;
    while (overtaken != _leaderboard.begin() && std::prev(overtaken)->Score < newScore) --overtaken;
    if (overtaken == player) return;
    player->PlaceIndex = overtaken->PlaceIndex;
    // Each overtaken row falls by one place. In the example the player takes place 2, and 70 and
    // 50 become 3 and 4. The rotation then moves the player's row in front of them.
    for (auto row = overtaken; row != player; ++row) ++row->PlaceIndex;
    std::rotate(overtaken, player, player + 1);
}

LeaderboardDataProvider::Rows LeaderboardDataProvider::GetShown(const std::string& playerId) const {
    Rows shown = GetRange(0, TopCount);
    // Starts one row before the player. Index 9 gives rows 0 to 2 and 8 to 13. Index 1 overlaps
    // the top three, so these are taken off the six and rows 0 to 5 remain. An unknown id also
    // ends up at 0.
    const int near = std::max(FindIndexById(playerId) - 1, 0);
    for (const auto& row : GetRange(std::max(near, TopCount), NearCount - std::max(TopCount - near, 0)))
        shown.push_back(row);
    return shown;
}

}  // namespace minigame
