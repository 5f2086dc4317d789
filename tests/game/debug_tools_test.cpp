#include <gtest/gtest.h>

#include <fstream>

#include "debug/debug_controls.h"
#include "debug/debug_panel.h"
#include "economy/currency/currency_storage.h"
#include "engine/log.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"

using test::Player;

/// Every control once, wherever the tester happens to be.
TEST(DebugTools, EveryControlWorksOnTheBoardAndInTheMenu) {
    test::TemporaryFolder data;
    std::ofstream(data.Path() / "platform.json") << R"({"Debug": {"IsDebug": true}})";
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(frame::Constants::IsDebug);
    auto& panel = frame::Service<frame::IPopUpService>().ShowPopUp<debug::DebugPanel>();
    player.game.Frames(30);
    player.game.Picture("debug_panel");
    ASSERT_TRUE(player.game.Tap("Rewards"));
    player.game.Frames(10);
    player.game.Picture("debug_rewards");
    auto& gems = frame::Service<economy::IMultiCurrencyStorage>();
    const int before = gems.Get(economy::CurrencyType::Hard).CurrencyCount();
    ASSERT_TRUE(player.game.Tap("Grant"));
    EXPECT_EQ(gems.Get(economy::CurrencyType::Hard).CurrencyCount(), before + 10);
    panel.HidePopUp();

    for (const frame::StateName place : {frame::StateName::core, frame::StateName::menu}) {
        frame::GameStateMachine::Instance().Enter(place);
        player.game.Seconds(3);
        for (const auto& group : debug::DebugGroups())
            for (const auto& control : group.Controls) {
                // Those that end the game, or write into the log on purpose.
                if (control.Label == "Crash" || control.Label == "Clean launch" ||
                    control.Label == "Network" || control.Label.starts_with("Log ") ||
                    control.Label == "Ask for the permission" || control.Label == "Finish all books")
                    continue;
                SCOPED_TRACE(group.Name + ": " + control.Label);
                std::vector<std::string> texts;
                for (const auto& input : control.Inputs) {
                    const auto choices = input.Choices ? input.Choices(texts) : std::vector<std::string>{"2"};
                    texts.push_back(choices.empty() ? "" : choices.front());
                }
                EXPECT_NO_THROW(control.Action(texts));
                player.game.Frames(2);
            }
    }
    player.game.Seconds(5);
}
