#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/random.h"

namespace minigame {

/// Names for players who have none: "Player#007". A player keeps the name while the game runs.
class UserNamesProvider {
  public:
    static constexpr int PLAYERS_COUNT = 100;
    explicit UserNamesProvider(engine::Random& random);
    /// While enough are left, no two players share a name.
    const std::string& GetUserName(const std::string& id, int rating);

  private:
    engine::Random& _random;
    std::vector<std::string> _userNames;
    std::vector<bool> _isUserNameBusy;
    std::map<std::string, size_t> _userNameById;
};

}  // namespace minigame
