#pragma once

#include "frame/player_info.h"
#include "frame/saved.h"
#include "frame/unique_events.h"

namespace economy {
class PayoutHandler;
}

/// The least that the rest of the game needs of features that have not moved in yet.
namespace app {

/// Knows the player's id, which is kept for ever; there is no level road yet.
class PlayerIdentity : public frame::IPlayerInfoProvider {
  public:
    const std::string& Id() override;
    int Level() const override { return 0; }

  private:
    frame::SavedStringWrapper _saved{"player_info_id"};
    std::string _id;
};

/// No live events.
class NoUniqueEvents : public frame::IUniqueEventsSystem {
  public:
    std::string ActiveEventIds() const override { return ""; }
    std::string ActiveEvents() const override { return ""; }
};

/// Deliveries and the profile's stars are counted, and are there when their features come.
void CountRewardsForLater(economy::PayoutHandler& payouts);

}  // namespace app
