#pragma once

#include <memory>
#include <vector>

#include "events/race/bot_names.h"
#include "events/race/race_data_wrapper.h"
#include "events/race/racers.h"

namespace events {

/// Puts the field of a tour together, the player in its middle, and drives the bots.
class RaceBotWrapper {
  public:
    using Field = std::vector<std::shared_ptr<RaceEntity>>;

    /// Racers get icons below the count.
    RaceBotWrapper(int playerIconsCount, engine::Random& random)
        : _playerIconsCount(playerIconsCount), _random(random), _names(random) {}

    /// A new field begins without points. Otherwise every racer continues with the values stored under its
    /// id.
    Field GetBots(const RaceDataWrapper& raceData, bool isNewBotsCreate,
                  std::shared_ptr<RacePlayer>& racePlayer);
    void UpdateScores();
    void ClearBots() { _allBots.clear(); }

  private:
    int _playerIconsCount;
    engine::Random& _random;
    BotNames _names;
    std::vector<std::shared_ptr<RaceBot>> _allBots;
};

}  // namespace events
