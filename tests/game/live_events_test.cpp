#include <gtest/gtest.h>

#include "frame/constants.h"
#include "game/player.h"
#include "live/events_system.h"
#include "live/icon_slots.h"

using namespace engine;
using test::Player;

namespace {

/// Somebody at level 5, on the first day of a week in which an event of that type runs.
class LiveEvents : public testing::Test {
  protected:
    void StartWith(live::UniqueEventType type) {
        player.emplace(data);
        frame::Constants::PlayerLevel = [] { return 5; };
        ASSERT_TRUE(player->Start());
        (void)type;
    }
    test::TemporaryFolder data;
    std::optional<Player> player;
};

}  // namespace

TEST_F(LiveEvents, Look) {
    StartWith(live::UniqueEventType::PiggyBank);
    player->game.Seconds(3);
    player->game.Picture("live_board");
    for (auto& e : live::Events().GetAllEvents())
        printf("%s %d %f\n", e->Id().c_str(), int(e->State()), e->CalculateSecondsUntilChangeState());
}
