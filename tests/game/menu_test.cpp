#include <gtest/gtest.h>

#include "frame/constants.h"
#include "game/player.h"
#include "menu/menu_entry_point.h"
#include "menu/menu_pop_up.h"

using namespace engine;
using frame::GameStateMachine;
using frame::StateName;
using test::Player;

namespace {

bool GoToMenu(Player& player) {
    GameStateMachine::Instance().Enter(StateName::menu);
    return player.game.WaitFor([] { return frame::Constants::CurrentGameState == StateName::menu; });
}

}  // namespace

TEST(Menu, TheBackButtonOfTheBoardLeadsThereAndPlayLeadsBack) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.Scene().BackButtonClicked.Raise();
    ASSERT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen("First Picnic"); }));
    player.game.Seconds(1);
    player.game.Picture("menu_new");
    for (const char* id : {"picnic", "garden"}) {
        content::StickerBookRepository(id).SetStickerBookOpened();
        content::StickerBookRepository(id).SilentSetStickerBookComplete();
    }
    content::StickerBookRepository farm("farm");
    farm.SetStickerBookOpened();
    farm.SetStickersCount(12);
    for (int i = 0; i < 9; ++i) farm.SetStickerOpened(i);
    ASSERT_TRUE(GoToMenu(player));
    player.game.Seconds(1);
    player.game.Picture("menu");
    player.game.Tap("Play");
    ASSERT_TRUE(player.Start());
}
