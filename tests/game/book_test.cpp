#include <gtest/gtest.h>

#include "content/catalogue/level_configs_container.h"
#include "engine/preferences.h"
#include "frame/constants.h"
#include "game/paster.h"
#include "profile/player_info_provider.h"

namespace test {
namespace {

using frame::Service;

content::StickerBookRepository FirstBook() {
    return Service<content::ILevelConfigsContainer>().GetFirstRepository();
}
void Collect(int count) {
    for (int i = 0; i < count; ++i) FirstBook().SetStickerOpened(i);
}
bool OpenBook(Paster& player) {
    player.Scene().OnGoToStickerBook.Raise(FirstBook().Id());
    return player.WaitForBook();
}

TEST(Book, FromTheBoardToTheFinale) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    Collect(6);
    ASSERT_TRUE(OpenBook(player));
    player.game.Seconds(3);
    player.game.Picture("book_1");
    for (int i = 0; i < 5; ++i) {
        EXPECT_TRUE(player.Paste()) << i;
        if (i == 2) {
            player.game.Frames(6);
            player.game.Picture("book_2");
        }
        player.game.Seconds(0.5f);
    }
    player.game.Picture("book_3");
    EXPECT_TRUE(player.Paste());
    for (int i = 0; i < 40 && !player.Book()->Hud().IsNextButtonShown(); ++i) {
        player.game.Seconds(0.5f);
        player.game.Picture("finale_" + std::to_string(i + 10));
        if (player.game.IsSeen("Tap to see your rewards")) player.game.TapAt({540, 900});
    }
    player.game.Seconds(1.3f);
    player.game.Picture("next");
    EXPECT_TRUE(player.game.Tap("Next"));
    ASSERT_TRUE(player.Start());
    player.game.Seconds(2);
    player.game.Picture("board");
}

}  // namespace
}  // namespace test
