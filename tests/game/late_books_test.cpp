// Books that a server brings late, or never.

#include <gtest/gtest.h>

#include <fstream>

#include "content/catalogue/level_configs_container.h"
#include "core/deliveries/delivery_engine.h"
#include "core/deliveries/delivery_rewards_pop_up.h"
#include "core/sticker_book_payload.h"
#include "engine/time.h"
#include "events/event_board/event_board_scene.h"
#include "events/story/story_line_event.h"
#include "frame/game_states.h"
#include "game/player.h"
#include "live/events_system.h"
#include "profile/player_info_provider.h"
#include "support/http_server.h"

using namespace engine;
using test::Player;

namespace {

/// A server whose catalogue begins with the shipped books, one of which has a new pack there.
class LateBooks : public testing::Test {
  protected:
    // Read as binary, because the packs go through here too and a translation of line ends would
    // spoil them.
    static std::string ReadFile(const std::filesystem::path& path) {
        std::ifstream stream(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    // Makes the server's catalogue fetch this book as the remote pack "renewed", whose bytes are
    // those of the shipped one. Call it before the player who shall see the new catalogue, and say
    // with Serve how the pack arrives. A book that the catalogue doesn't name makes replace throw.
    void Renew(const std::string& book) {
        std::string catalogue =
            ReadFile(GameLoop::ContentFolder() / "config/documents/LevelsConfiguration.json");
        const std::string old = "\"BundleName\": \"" + book + "\"";
        catalogue.replace(catalogue.find(old), old.size(),
                          R"("Location": "Remote", "BundleName": "renewed")");
        server.Answer("/levels.json", {.body = catalogue});
        server.Answer("/settings.json", {.body = R"({"LevelsConfigurationManifest":
                          {"Version": 2, "Key": "LevelsConfiguration", "ConfigName": "levels"}})"});
        pack = ReadFile(GameLoop::ContentFolder() / "LevelBundles" / (book + ".bundle"));
        ASSERT_FALSE(pack.empty());
        std::ofstream(data.Path() / "platform.json")
            << R"({"Server": {"Address": ")" << server.Url() << "\"}}";
    }
    // May be called again during a test: first with a long delay for a pack that doesn't come,
    // later with the pack itself.
    void Serve(test::HttpAnswer answer) { server.Answer("/renewed.bundle", std::move(answer)); }
    // An opened emitter whose model is closed isn't counted, so this tells how many books the
    // player can really draw from.
    static size_t OpenBooks(Player& player) {
        return size_t(std::ranges::count_if(player.Scene().Emitters().GetOpenedEmitters(),
                                            [](auto* emitter) { return !emitter->Model().IsClosed(); }));
    }

    test::TemporaryFolder data;
    test::HttpServer server;
    std::string pack;
};

}  // namespace

// The first player finishes the first book and is gone before the second one starts in the same
// folder. That one meets a pack that doesn't arrive, plays with two books, and gets the third when
// the server answers and the player rests.
TEST_F(LateBooks, KeepNobodyFromTheOthersAndComeInAPause) {
    {
        Player player(data);
        ASSERT_TRUE(player.Start());
        frame::Service<content::ILevelConfigsContainer>().GetFirstRepository().SetStickerBookComplete();
    }
    Renew("garden");
    Serve({.delay = 1000});
    Player player(data);
    ASSERT_TRUE(player.Start());
    // The answer is delayed by 1000, so a start this early means that the game has stopped waiting
    // for it.
    EXPECT_LT(Time::RealNow(), 15);
    EXPECT_EQ(OpenBooks(player), 2u);

    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    player.game.Frames(1);
    // Measured from the return to the board, because the first start has used up some of the time
    // already.
    const double returned = Time::RealNow();
    ASSERT_TRUE(player.Start());
    EXPECT_LT(Time::RealNow() - returned, 4) << "nobody waits twice for the same book";

    Serve({.body = pack});
    // Turns false when this scene is destroyed, which is how the test notices that the board was
    // built anew.
    const Ref board = player.Scene();
    auto isRenewed = [&] { return std::filesystem::exists(data.Path() / "LevelBundles/renewed"); };
    // Taps for at least 41 rounds even if the pack is there sooner. The board must not be
    // exchanged under a player who keeps tapping, however long the new book has been ready.
    for (int second = 0; second < 60 && !(isRenewed() && second > 40); ++second) {
        player.CloseWindows(0.1f);
        player.game.TapAt({-400, 0});
        player.game.Seconds(1);
    }
    ASSERT_TRUE(isRenewed());
    EXPECT_TRUE(board) << "the player is playing";
    // Nobody taps any longer, so now the board may go and come back with the book.
    EXPECT_TRUE(player.game.WaitFor([&] {
        player.CloseWindows(0.1f);
        return !board;
    }));
    ASSERT_TRUE(player.Start());
    EXPECT_EQ(OpenBooks(player), 3u);
}

TEST_F(LateBooks, AnEventsBoardOpensWithoutItsOwn) {
    Renew("story_ship");
    Serve({.delay = 1000});
    Player player(data);
    ASSERT_TRUE(player.Start());
    frame::Service<profile::IPlayerInfoProvider>().AddStars(100);
    // Starts the one story whose book is late; the others would open a board with nothing missing.
    for (const auto& story : live::Events().GetEvents<events::StoryLineEventWrapper>())
        if (story->TargetStickerBookId() == "story_ship") story->StartBoard();
    auto board = [] { return Stage::Scene().GetInChildren<events::EventBoardScene>(); };
    ASSERT_TRUE(player.game.WaitFor([&] { return board() && !Player::IsLoading(); }, 30));
    // The board is there and finished loading, yet has nothing to draw from until the pack
    // arrives.
    EXPECT_TRUE(board()->Emitters().GetOpenedEmitters().empty());
    Serve({.body = pack});
    // The board is looked up anew on every try, because the scene found before may have been
    // replaced by one that has the book.
    EXPECT_TRUE(player.game.WaitFor(
        [&] {
            player.CloseWindows(0);
            return board() && !Player::IsLoading() && !board()->Emitters().GetOpenedEmitters().empty();
        },
        100));
}

// Three lives in one folder: the first makes a delivery ready, the second takes it while its book
// is missing, and the third finds the pack on the server and must receive the stickers.
TEST_F(LateBooks, StillGetTheStickersThatTheVanHasBrought) {
    {
        Player player(data);
        ASSERT_TRUE(player.Start());
        frame::Service<profile::IPlayerInfoProvider>().AddStars(100);
        for (const char* lesson : {"delivery_hard_tutor_complete", "delivery_is_info_show"})
            Preferences::SetInt(lesson, 1);
        board::DeliveryGlobalRepository().IncrementReadyToSendCount();
    }
    Renew("delivery_flowers");
    Serve({.delay = 1000});
    // Each call is a life of its own, and the player is gone when it returns. An ASSERT inside the
    // act leaves only the act, not the test.
    auto play = [this](auto act) {
        Player player(data);
        ASSERT_TRUE(player.Start());
        player.CloseWindows();
        act(player, *player.Scene().GetNode().GetInChildren<core::DeliveryEngine>());
    };
    play([](Player& player, core::DeliveryEngine& deliveries) {
        ASSERT_TRUE(player.game.Tap("Send"));
        ASSERT_EQ(deliveries.DeliveryState(), board::DeliveryState::InProgress);
        // A week later the van is expected back. The update is forced, so that the engine looks at
        // the changed clock before the tap.
        Time::Advance(7 * 24 * 3600);
        deliveries.ForceUpdate();
        player.game.Seconds(1);
        ASSERT_TRUE(player.game.Tap("Take!"));
        ASSERT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen("Take"); }));
        player.game.Seconds(1);
        ASSERT_TRUE(player.game.Tap("Take"));
        player.game.Seconds(1);
        // The reward was taken but its stickers cannot be laid out yet, so they remain counted as
        // owed.
        EXPECT_GT(core::DeliveryStickersToGive, 0);
    });
    Serve({.body = pack});
    play([](Player& player, core::DeliveryEngine&) {
        player.game.Seconds(2);
        // The debt has to be paid on the board: a zero alone could also mean that the stickers
        // were lost.
        EXPECT_EQ(core::DeliveryStickersToGive, 0);
        EXPECT_FALSE(player.Board().Stickers().GetStickers("delivery_flowers").empty());
    });
}

TEST_F(LateBooks, TheVeryFirstOneComesOverASlowNetwork) {
    Renew("picnic");
    // An eighth of the pack per second makes it take about eight seconds: 800,000 bytes would come
    // at 100,000 a second.
    Serve({.body = pack, .bytesPerSecond = int(pack.size() / 8)});
    Player player(data);
    // Start may fail while the pack is on its way, so it is tried again until it succeeds with a
    // full first board.
    EXPECT_TRUE(player.game.WaitFor(
        [&] { return player.Start() && player.Stickers().size() == Player::FirstBoardSize(); }, 600));
}

TEST_F(LateBooks, AreNotGivenUpWhileThePlayerIsInAnotherApp) {
    Renew("picnic");
    Serve({.delay = 1000});
    Player player(data);
    // The clock jumps by a minute while the loop is paused. A limit that simply compared times
    // would run out at the moment of return.
    auto lookAway = [&player] {
        player.game.Loop().SetPaused(true);
        Time::Advance(60);
        player.game.Loop().SetPaused(false);
        player.game.Seconds(2);
    };
    auto isState = [](frame::StateName state) {
        // Has comes first, so that GetState isn't asked for a state that the machine doesn't know
        // yet.
        auto& machine = frame::GameStateMachine::Instance();
        return machine.Has(state) && machine.ActiveState() == &machine.GetState(state);
    };
    ASSERT_TRUE(player.game.WaitFor([&] { return isState(frame::StateName::core); }));
    player.game.Seconds(1);
    lookAway();
    // The minute away must not have ended the wait for the first book.
    EXPECT_TRUE(Player::IsLoading());

    frame::GameStateMachine::Instance().Enter(frame::StateName::stickerbook,
                                              core::StickerBookStatePayload{.StickerBookId = "picnic"});
    player.game.Seconds(1);
    lookAway();
    constexpr char Failure[] = "This book could not be opened. Try again?";
    // The same for a book that the player opens: no failure right after the return, though it is
    // due once enough time has passed in the game itself.
    EXPECT_FALSE(player.game.IsSeen(Failure));
    EXPECT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen(Failure); }, 25));
}
