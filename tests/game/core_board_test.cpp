#include <gtest/gtest.h>

#include "board/emitters/emitter.h"
#include "board/sticker.h"
#include "core/core_entry_point.h"
#include "core/tutorials/core_tutor.h"
#include "core/tutorials/finger_animator.h"
#include "engine/log.h"
#include "support/game_driver.h"

using namespace engine;

namespace {

/// A player on the main board.
struct Player {
    explicit Player(const test::TemporaryFolder& data) : game(data.Path()) {}

    core::CoreEntryPoint& Scene() { return *Stage::Scene().GetInChildren<core::CoreEntryPoint>(); }
    bool HasBoard() {
        auto* scene = Stage::Scene().GetInChildren<core::CoreEntryPoint>();
        return scene && scene->GetNode().Find("Board");
    }
    test::GameDriver game;
};

}  // namespace

TEST(CoreBoard, FirstLaunch) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.game.WaitFor([&] { return player.HasBoard(); }));
    for (int i = 0; i < 8; ++i) {
        player.game.Seconds(1);
        player.game.Picture("board_" + std::to_string(i));
    }
}
