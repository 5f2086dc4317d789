/*
 * Plays the fruit game in a simulated world and looks at what physics makes of it: fruits stay in
 * the box, come to rest, grow after a merge and in the end lose the run. Each test builds a
 * FruitWorld on a temporary folder, drops fruits at chosen places and lets frames or seconds pass
 * before it looks. A second world on the same folder picks up the state that the first one left.
 */
#include "minigame/world.h"

#include <cmath>

namespace minigame {
namespace {

class FruitGame : public testing::Test {
  protected:
    /// Small movements that no player sees are allowed.
    void ExpectAllStill(FruitWorld& world) {
        for (const board::Sticker* fruit : world.Fruits()) {
            EXPECT_LT(glm::length(fruit->Body().Velocity()), 0.01f);
            EXPECT_LT(std::abs(fruit->Body().Spin()), 0.5f);
        }
    }
    void ExpectAllInside(FruitWorld& world) {
        constexpr float Give = 0.1f;  // for the moment in which a merged fruit makes room for itself
        // The sides and the floor are checked but not the top, since fruits may pile up beyond it.
        const engine::Box inside = world.game->Board().Area();
        for (const board::Sticker* fruit : world.Fruits()) {
            const engine::Box bounds = fruit->Body().Bounds();
            EXPECT_GT(bounds.min.x, inside.min.x - Give);
            EXPECT_LT(bounds.max.x, inside.max.x + Give);
            EXPECT_GT(bounds.min.y, inside.min.y - Give);
        }
    }
    test::TemporaryFolder data;
};

TEST_F(FruitGame, TenDropsAsAFilmStrip) {
    FruitWorld world(data.Path(), 4);
    for (int i = 0; i < 10; ++i) {
        // The sine spreads the drops between -2.2 and 2.2 without chance, so the strip looks the
        // same in each run.
        world.DropAt(std::sin(float(i) * 2.1f) * 2.2f);
        for (int frame = 0; frame < 4; ++frame) {
            world.Frames(9);
            world.Show("strip_" + std::to_string(i) + "_" + std::to_string(frame));
        }
    }
    world.Seconds(3);
    ExpectAllInside(world);
    ExpectAllStill(world);
}

TEST_F(FruitGame, AMergedFruitGrowsIntoItsPlace) {
    FruitWorld world(data.Path(), 4);
    bool hasGrown = false;
    for (int drop = 0; drop < 20 && !hasGrown; ++drop) {
        world.DropAt(0);
        for (int frame = 0; frame < 60; ++frame) {
            // Steps one frame at a time, because a fruit is smaller than its full scale just for
            // the short while it grows. Drops at the same place bring equal fruits together.
            world.Frames(1);
            for (const board::Sticker* fruit : world.Fruits())
                hasGrown |= fruit->GetNode().Scale().x < 1;
        }
    }
    EXPECT_TRUE(hasGrown);
}

TEST_F(FruitGame, AFullBoxLiesStillAndThenTheRunIsLost) {
    FruitWorld world(data.Path(), 7);
    int losses = 0;
    world.game->Lost.SubscribeForever([&losses] { ++losses; });
    int drops = 0;
    // Ends at the first loss; the limit of 400 keeps the test finite if the loss never comes, and
    // the count below then fails.
    for (; losses == 0 && drops < 400; ++drops) {
        world.DropAt(std::sin(float(drops) * 1.7f) * 2.4f);
        ExpectAllInside(world);
        // A box of sixty drops gets five seconds without a new one, as falling fruits would keep
        // the others moving.
        if (drops == 60) {
            world.Seconds(5);
            ExpectAllStill(world);
            world.Show("rest");
        }
    }
    world.Show("full");
    EXPECT_EQ(losses, 1) << "after " << drops << " drops";
    // A lost run must leave no fruits in the save, or the next visit would begin with the full
    // box.
    EXPECT_TRUE(board::ActiveStickersSaver("fall_stickers_event_map").GetData().ActiveStickerInfos.empty());
}

TEST_F(FruitGame, ThingsOfAnyShapeComeToRest) {
    for (const char* theme : {"fruit_cats", "fruit_sweets", "fruit_beach"}) {
        SCOPED_TRACE(theme);
        // A folder for each theme keeps the fruits saved under one from turning up in the next.
        const test::TemporaryFolder own;
        FruitWorld world(own.Path(), 4, 135, 240, theme);
        for (int i = 0; i < 40; ++i) world.DropAt(std::sin(float(i) * 1.7f) * 2.4f);
        world.Seconds(7);
        ExpectAllInside(world);
        ExpectAllStill(world);
    }
}

TEST_F(FruitGame, BoxHandAndNextFruitAreThereAgain) {
    std::vector<std::pair<int, engine::Vec2>> lay;
    int hand = 0;
    {
        // This world has to be gone before the second one opens the same folder, hence the inner
        // scope.
        FruitWorld world(data.Path(), 4);
        for (float x : {-2.f, 0.f, 2.f, 1.f}) world.DropAt(x);
        world.Seconds(4);
        for (const board::Sticker* fruit : world.Fruits())
            lay.emplace_back(fruit->CurrentStageIndex(), fruit->GetNode().Position());
        hand = world.game->Hand().PickedObject()->Sticker().CurrentStageIndex();
        // A banner came and shrank the box; the next visit begins without it.
        world.game->Box().Fit({{-2.8f, -3}, {2.8f, 3}});
        world.Seconds(1);
    }
    // Built with a different number than the first world, so a matching hand has to come from the
    // save and not from an equal start.
    FruitWorld world(data.Path(), 99);
    ASSERT_EQ(world.Fruits().size(), lay.size());
    for (size_t i = 0; i < lay.size(); ++i) {
        // Fruits are compared by position in the list, so their order has to survive the saving as
        // well. Places may differ by less than 0.1, as the bodies settle again.
        EXPECT_EQ(world.Fruits()[i]->CurrentStageIndex(), lay[i].first);
        EXPECT_LT(glm::distance(world.Fruits()[i]->GetNode().Position(), lay[i].second), 0.1f);
    }
    EXPECT_EQ(world.game->Hand().PickedObject()->Sticker().CurrentStageIndex(), hand);
}

}  // namespace
}  // namespace minigame
