/*
 * Gives nameless players a name from a shuffled list of 100 and remembers which id got which
 * entry. The list doesn't change after the constructor, so the returned references stay valid as
 * long as the provider.
 */
#include "minigame/leaderboard/user_names_provider.h"

#include <fmt/format.h>

#include <cstdlib>

namespace minigame {

UserNamesProvider::UserNamesProvider(engine::Random& random)
    : _random(random), _isUserNameBusy(size_t(PLAYERS_COUNT)) {
    for (int i = 0; i < PLAYERS_COUNT; ++i) _userNames.push_back(fmt::format("Player#{:03}", i));
    _random.Shuffle(_userNames);
}

const std::string& UserNamesProvider::GetUserName(const std::string& id, int rating) {
    constexpr int Tries = 5;
    if (const auto known = _userNameById.find(id); known != _userNameById.end())
        return _userNames[known->second];
    // A taken name costs one of the five tries. If all fail, the rating picks the entry and
    // nothing is reserved: 205 gives entry 5. The abs keeps a negative rating from giving a
    // negative index.
    for (int i = 0; i < Tries; ++i) {
        const auto index = size_t(_random.Range(0, PLAYERS_COUNT));
        if (_isUserNameBusy[index]) continue;
        _isUserNameBusy[index] = true;
        _userNameById.emplace(id, index);
        return _userNames[index];
    }
    return _userNames[size_t(std::abs(rating) % PLAYERS_COUNT)];
}

}  // namespace minigame
