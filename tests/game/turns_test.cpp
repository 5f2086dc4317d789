#include <gtest/gtest.h>

#include <set>

#include "frame/constants.h"
#include "frame/game_states.h"
#include "frame/type_name.h"
#include "game/player.h"
#include "profile/player_info_provider.h"

using test::Player;

/// A player who comes back with so many finished books.
class Turns : public testing::TestWithParam<int> {};

TEST_P(Turns, WhoeverComesToTheBoardMeetsOneWindowAndOnLaterVisitsTheOthers) {
    test::TemporaryFolder data;
    {
        Player player(data);
        ASSERT_TRUE(player.Start());
        for (int i = 0; i < GetParam(); ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
        frame::Service<profile::IPlayerInfoProvider>().AddStars(1000);
    }
    test::GameDriver game(data.Path());
    std::vector<std::string> met;
    for (int visit = 0; visit < 6; ++visit) {
        if (visit > 0) frame::GameStateMachine::Instance().Enter(frame::StateName::core);
        game.Frames(2);
        ASSERT_TRUE(game.WaitFor([] {
            return engine::Stage::Scene().GetInChildren<core::CoreEntryPoint>() && !Player::IsLoading();
        }));
        const size_t before = met.size();
        for (int i = 0; i < 20; ++i) {
            game.Seconds(0.4f);
            for (auto* window : Player::OpenWindows()) {
                met.push_back(frame::ShortTypeName(typeid(*window)));
                window->HidePopUp();
                game.Seconds(0.6f);
            }
        }
        EXPECT_LE(met.size(), before + 1) << "visit " << visit;
    }
    ASSERT_EQ(met.size(), 6u);
    const bool isRated = GetParam() == 3;
    EXPECT_EQ(met[0], isRated ? "RateUsPopUp" : "SingleOfferPopUp");
    EXPECT_EQ(met[1], isRated ? "SingleOfferPopUp" : "MultiOfferPopUp");
    EXPECT_GT(std::set(met.begin(), met.end()).size(), 4u) << "the tasks, the race and other events";
}
INSTANTIATE_TEST_SUITE_P(Books, Turns, testing::Values(3, 5));
