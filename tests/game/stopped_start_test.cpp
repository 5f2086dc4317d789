#include <gtest/gtest.h>

#include <filesystem>

#include "engine/log.h"
#include "frame/constants.h"
#include "game/player.h"

using test::Player;
namespace fs = std::filesystem;

namespace {

/// Stops the game at many moments of its start, for a new player and for one who has finished books.
class StoppedStarts : public testing::TestWithParam<int> {
  protected:
    StoppedStarts() {
        if (GetParam() == 0) return;
        Player player(data);
        EXPECT_TRUE(player.Start() && player.Settle());
        for (int i = 0; i < GetParam(); ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
        player.game.Seconds(1);
    }
    static bool IsOnBoard() {
        return engine::Stage::Current() == "Core" && !Player::IsLoading() &&
               engine::Stage::Scene().GetInChildren<board::Board>();
    }
    /// A player who comes back finds everything.
    static void ExpectProgress(const test::TemporaryFolder& data) {
        Player player(data);
        EXPECT_TRUE(player.Start() && player.Settle());
        EXPECT_EQ(frame::Constants::ActualNumberOfLevelsComplete(), GetParam());
        EXPECT_EQ(player.Stickers().size(), Player::FirstBoardSize());
    }

    test::TemporaryFolder data;
};

}  // namespace

TEST_P(StoppedStarts, ClosingIsQuiet) {
    const int errors = engine::log::ErrorCount();
    bool isOnBoard = false;
    // The first scene only waits.
    for (int frame = 1; !isOnBoard; frame += frame < 55 ? 18 : frame < 75 ? 1 : 6) {
        SCOPED_TRACE(frame);
        test::GameDriver game(data.Path());
        game.Frames(frame);
        isOnBoard = IsOnBoard();
    }
    EXPECT_EQ(engine::log::ErrorCount(), errors);
    ExpectProgress(data);
}

TEST_P(StoppedStarts, DyingLosesNothing) {
    // What lies on the disk after a frame is what a game that dies then leaves behind.
    std::vector<std::unique_ptr<test::TemporaryFolder>> left;
    {
        test::GameDriver game(data.Path());
        const fs::path log = data.Path() / "preferences.db-wal";
        for (uintmax_t written = 0; !IsOnBoard(); game.Frames(1)) {
            const uintmax_t size = fs::exists(log) ? fs::file_size(log) : 0;
            if (size == std::exchange(written, size)) continue;
            left.push_back(std::make_unique<test::TemporaryFolder>());
            fs::copy(data.Path(), left.back()->Path(), fs::copy_options::recursive);
        }
    }
    EXPECT_GT(left.size(), 3u);
    for (const auto& folder : left) ExpectProgress(*folder);
}
/// A display that dies takes the game along from inside a call: libraries then end the process themselves.
TEST(StoppedStart, ALibraryThatEndsTheProcessFindsNothingToTakeApart) {
    const test::TemporaryFolder data;
    for (int frame : {1, 65, 100, 200})
        EXPECT_EXIT(
            {
                test::GameDriver game(data.Path());
                game.Frames(frame);
                exit(EXIT_SUCCESS);
            },
            testing::ExitedWithCode(EXIT_FAILURE), "")
            << frame;
}

INSTANTIATE_TEST_SUITE_P(Books, StoppedStarts, testing::Values(0, 3));
