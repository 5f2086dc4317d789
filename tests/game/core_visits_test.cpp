/*
 * Breaks into visits to the board at awkward moments and checks that no sticker is lost and no
 * second board appears. The temporary folder outlives each player, so a second player on the same
 * folder goes on with what the first has stored. To catch a start halfway, a test waits for a
 * certain state instead of calling Start, interferes, and only then lets Start finish. What counts
 * afterwards is the number of stickers, the stored "ActiveStickers" and the number of scenes.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "config/network_monitor.h"
#include "content/catalogue/level_configs_container.h"
#include "content/packs/bundle_loader.h"
#include "core/core_scene.h"
#include "economy/rewards/currency_pop_up.h"
#include "engine/preferences.h"
#include "frame/constants.h"
#include "game/paster.h"
#include "menu/settings_pop_up.h"

using namespace engine;
using frame::GameStateMachine;
using frame::StateName;
using test::Player;

namespace {

// The tests expect 1 on the whole stage; a 2 would mean that an older visit was left standing
// beside the new one.
int CountScenes(const Node& node) {
    std::vector<core::CoreEntryPoint*> scenes;
    node.CollectInChildren(scenes);
    return int(scenes.size());
}

/// Leaves a stored board behind.
void PlayOnce(const test::TemporaryFolder& data) {
    // The game ends with this local player, so the last second gives the settled board time to be
    // stored.
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    player.game.Seconds(1);
}

}  // namespace

TEST(CoreVisits, APlayerWhoLeavesWhileTheFirstStickersFallFindsThemAll) {
    test::TemporaryFolder data;
    {
        // The inner scope ends this game while stickers are still falling, before the next player
        // opens the same folder.
        Player player(data);
        // The order of the conditions matters: the stickers are asked for only when there is a
        // board to hold them.
        ASSERT_TRUE(player.game.WaitFor([&] {
            return Stage::Scene().GetInChildren<core::CoreEntryPoint>() &&
                   Stage::Scene().GetInChildren<board::Board>() && player.Stickers().size() == 5;
        }));
        // A pause is a usual moment to save. A board with five stickers must not be stored then,
        // or the next start would take it for the whole one.
        player.game.Loop().SetPaused(true);
        EXPECT_EQ(Preferences::GetString("ActiveStickers", ""), "");
    }
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    EXPECT_EQ(player.Stickers().size(), Player::FirstBoardSize());
}

TEST(CoreVisits, EnteringAgainBeforeTheBoardStandsSetsUpOneBoard) {
    test::TemporaryFolder data;
    PlayOnce(data);
    Player player(data);
    // Waits until the core state is active but not until its board stands. Has comes first, so
    // that GetState is asked only for a state that is there.
    ASSERT_TRUE(player.game.WaitFor([] {
        auto& machine = GameStateMachine::Instance();
        return machine.Has(StateName::core) && machine.ActiveState() == &machine.GetState(StateName::core);
    }));
    const std::string stored = Preferences::GetString("ActiveStickers", "");
    // Each round enters the state anew after a single frame. The stored text must stay as it was,
    // since saving a half-built board would overwrite the good one.
    for (int i = 0; i < 3; ++i) {
        GameStateMachine::Instance().Enter(StateName::core);
        player.game.Frames(1);
        EXPECT_EQ(Preferences::GetString("ActiveStickers", ""), stored);
    }
    ASSERT_TRUE(player.Start());
    EXPECT_EQ(CountScenes(Stage::Root()), 1);
    EXPECT_EQ(player.Stickers().size(), Player::FirstBoardSize());
}

TEST(CoreVisits, ABoardThatCannotBeBuiltIsTriedAgainAndLosesNothing) {
    test::TemporaryFolder data;
    PlayOnce(data);
    Player player(data);
    // Replaces the scene by an empty one before Start goes on, so the first visit finds no board
    // in it.
    Stage::Define("Core", [](Node&) {});
    // The new start defines the scene as it should be.
    ASSERT_TRUE(player.Start());
    EXPECT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen("Oops!"); }));
    // The stickers stored by PlayOnce are all back, so the failed visit has not overwritten them.
    EXPECT_EQ(player.Stickers().size(), Player::FirstBoardSize());
}

TEST(CoreVisits, ABookThatFailedToLoadIsFetchedWhenTheNetworkReturns) {
    test::TemporaryFolder data;
    Player player(data);
    // Asks the catalogue at each call, because its service is there only once the game has come
    // far enough.
    auto firstPack = [] {
        auto& catalogue = frame::Service<content::ILevelConfigsContainer>();
        return catalogue.GetInfo(catalogue.GetFirstRepository().Id())->BundleName;
    };
    // Catches the moment when the download has begun and the board is waiting for it. Has and
    // GetState again guard the later conditions.
    ASSERT_TRUE(player.game.WaitFor([&] {
        auto& machine = GameStateMachine::Instance();
        return machine.Has(StateName::core) && machine.ActiveState() == &machine.GetState(StateName::core) &&
               frame::Service<content::IBundleLoader>().IsDownloadingStarted(firstPack());
    }));
    // The board that waits for this pack now gets nothing.
    frame::Service<content::IBundleLoader>().UnloadBundle(firstPack());
    // Start succeeds even without the book: the visit ends in a message and an empty board.
    ASSERT_TRUE(player.Start());
    player.game.Seconds(1);
    player.game.Picture("no_book");
    EXPECT_TRUE(player.game.IsSeen("No internet"));
    EXPECT_TRUE(player.Stickers().empty());
    // An empty board is not stored, as the next visit would otherwise load it instead of laying
    // out the first stickers.
    EXPECT_EQ(Preferences::GetString("ActiveStickers", ""), "");

    // Raised by hand in place of a real change of the network. The new visit must wait until the
    // message is closed.
    frame::Service<config::INetworkMonitor>().OnNetworkEnabled.Raise();
    player.game.Seconds(2);
    EXPECT_TRUE(player.Stickers().empty()) << "the player is still reading";
    ASSERT_TRUE(player.game.Tap("OK"));
    // Start alone could already be true for the empty board, so the stickers are asked for as
    // well.
    ASSERT_TRUE(player.game.WaitFor([&] { return player.Start() && !player.Stickers().empty(); }));
    ASSERT_TRUE(player.Settle());
    EXPECT_EQ(player.Stickers().size(), Player::FirstBoardSize());
    EXPECT_EQ(CountScenes(Stage::Root()), 1);
}

TEST(CoreVisits, AFinishedBookIsOpenedAndLeadsBack) {
    test::TemporaryFolder data;
    test::Paster player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    // With stickers of the book still missing, the button only explains itself and the board
    // stays.
    player.game.Tap("Stick it!");
    EXPECT_TRUE(player.game.IsSeen("Collect all stickers of a book first"));

    const std::string id = player.FirstEmitter().EmitterId();
    content::StickerBookRepository progress(id);
    // Opens the stickers straight in the saved progress, from index 0 to the count less one, which
    // spares the test from merging them all.
    for (int i = 0; i < progress.StickersCount(); ++i) progress.SetStickerOpened(i);
    player.game.Tap("Stick it!");
    ASSERT_TRUE(player.WaitForBook());
    while (player.Paste()) player.game.Seconds(0.2f);
    EXPECT_TRUE(progress.IsStickerBookComplete());
    EXPECT_EQ(frame::Constants::ActualNumberOfLevelsComplete(), 1);
    // A wand pastes the last ones while the player looks at the settings.
    auto& popUps = frame::Service<frame::IPopUpService>();
    // The settings lie over the finished book. For 12 seconds no reward may fly behind them; the
    // finale comes only after they are hidden.
    auto& settings = popUps.ShowPopUp<menu::SettingsPopUp>();
    player.game.Seconds(12);
    EXPECT_FALSE(popUps.GetPopUp<economy::CurrencyPopUp>().IsRewardAnimationActive());
    settings.HidePopUp();
    ASSERT_TRUE(player.WatchFinale());
    player.game.Seconds(1);
    player.game.Tap("Next");
    player.game.Seconds(1);
    // Leaving the book builds the board anew, so the test waits for it as after a launch.
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    player.game.Picture("second_book");
    EXPECT_NE(player.FirstEmitter().EmitterId(), id);
    EXPECT_EQ(player.Scene().Emitters().GetOpenedEmitters().size(), 3u);
    // Events may have dropped things of their own.
    EXPECT_EQ(std::ranges::count_if(
                  player.Stickers(),
                  [](auto* sticker) { return sticker->StickerBookId() != board::CustomEmitterId; }),
              15);
}
