/*
 * Exercises the player's profile: stars, the reward road, name, icon and id. The road model and
 * the provider both rest on stored preferences, so a separate repository in the fixture can change
 * what the player sees. Stars raise the level, levels open rewards, and collecting marks those
 * rewards as taken. Each test starts by closing the preferences.
 */
#include <gmock/gmock.h>

#include "engine/preferences.h"
#include "frame/constants.h"
#include "profile/player_info_provider.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace profile {
namespace {

using State = PlayerRewardRoadCellState;

// The amount is worked out before the cell is added, so rewards number from 1: Road({10, 20, 30})
// pays 1, 2 and 3.
PlayerInfoConfig Road(std::initializer_list<int> stars) {
    PlayerInfoConfig config;
    for (int needed : stars)
        config.RewardRoad.push_back({needed, {.Amount = int(config.RewardRoad.size()) + 1}});
    return config;
}

class Profile : public testing::Test {
  protected:
    Profile() { engine::Preferences::Close(); }
    std::vector<State> States(const PlayerRewardRoadModel& road) {
        std::vector<State> states;
        for (const auto& cell : road.GetCells()) states.push_back(cell.State);
        return states;
    }
    std::vector<int> Rewards() {
        std::vector<int> amounts;
        for (const auto& payout : player.GetUncollectedRewards()) amounts.push_back(payout.Amount);
        return amounts;
    }
    engine::Sprite fox = std::make_shared<engine::SpriteData>(), cat = std::make_shared<engine::SpriteData>();
    PlayerInfoRepository repository;
    // Knows two icons, fox at index 0 and cat at 1, and no backgrounds at all.
    PlayerInfoProvider player{{fox, cat}, {}};
};

// Each cell's stars are counted from the level before, not from zero. With 45 stars, 10 and 20 are
// used up, which leaves level 3 with 15 of the 30 it needs. At 60 the road is finished: level 4,
// no next reward, and further stars change nothing.
TEST_F(Profile, StarsLeadUpTheRoad) {
    struct Case {
        int stars, level, progress, required, nextReward;
        std::vector<State> cells;
    };
    constexpr State Locked = State::Locked, Open = State::CanCollect;
    for (const Case& c : {Case{0, 1, 0, 10, 1, {Locked, Locked, Locked}},
                          {9, 1, 9, 10, 1, {Locked, Locked, Locked}},
                          {10, 2, 0, 20, 2, {Open, Locked, Locked}},
                          {45, 3, 15, 30, 3, {Open, Open, Locked}},
                          {60, 4, 0, 0, 0, {Open, Open, Open}},
                          {9999, 4, 0, 0, 0, {Open, Open, Open}}}) {
        SCOPED_TRACE(c.stars);
        // Drops the stars of the case before, so that each case counts from zero though the
        // repository is shared.
        engine::Preferences::Close();
        PlayerRewardRoadModel road(Road({10, 20, 30}), repository);
        // AddStars tells whether a level was gained, which from zero stars means ending above
        // level 1.
        EXPECT_EQ(road.AddStars(c.stars), c.level > 1);
        EXPECT_EQ(road.Level(), c.level);
        EXPECT_EQ(States(road), c.cells);
        const auto progress = road.GetCurrentLevelProgress();
        EXPECT_EQ(progress.CurrentProgressStars, c.progress);
        EXPECT_EQ(progress.RequiredProgressStars, c.required);
        EXPECT_EQ(progress.HasNextLevel, c.required > 0);
        EXPECT_EQ(road.GetNextLevelReward() ? road.GetNextLevelReward()->Amount : 0, c.nextReward);
    }
}

// An empty road keeps the player at level 1 however many stars come in, and asking for a cell it
// does not have gives Locked.
TEST_F(Profile, OddRoads) {
    PlayerRewardRoadModel none({}, repository);
    none.AddStars(500);
    EXPECT_EQ(none.Level(), 1);
    EXPECT_FALSE(none.GetCurrentLevelProgress().HasNextLevel);
    EXPECT_EQ(none.CalculateCellState(0), State::Locked);
    EXPECT_THAT(none.CalculateUncollectedRewards(), IsEmpty());
    // Levels that need no stars come together with the one before.
    PlayerRewardRoadModel free(Road({10, 0, -5, 7}), repository);
    // Ten stars pay for the first cell, and the cells of 0 and -5 follow at once, which makes
    // level 4. The last cell needs 7 more, so 17 gives level 5.
    EXPECT_EQ(free.CalculateLevelByStars(9), 1);
    EXPECT_EQ(free.CalculateLevelByStars(10), 4);
    EXPECT_EQ(free.CalculateLevelByStars(17), 5);
}

TEST_F(Profile, RewardsAreTakenOnce) {
    EXPECT_EQ(player.Level(), 0);
    player.AddStars(5);
    EXPECT_EQ(player.Stars(), 0) << "nothing counts before the road is known";
    player.Initialize(Road({10, 20, 30}));
    int changes = 0;
    auto listening = player.Changed.Subscribe([&changes] { ++changes; });
    player.AddStars(0);
    player.AddStars(-5);
    EXPECT_EQ(changes, 0);

    // Eight stars are 2 short of the first cell, so IsLevelUp tells what an addition would do
    // without making it. With 22 more the total is 30, exactly 10 + 20, which gives level 3 and
    // the first two rewards.
    player.AddStars(8);
    EXPECT_FALSE(player.IsLevelUp(1));
    EXPECT_TRUE(player.IsLevelUp(2));
    player.AddStars(22);
    EXPECT_EQ(player.Level(), 3);
    EXPECT_THAT(Rewards(), ElementsAre(1, 2));
    player.MarkUncollectedRewardsCollected();
    // Two additions and one collection. Collecting again finds nothing to take and raises no
    // change.
    EXPECT_EQ(changes, 3);
    player.MarkUncollectedRewardsCollected();
    EXPECT_EQ(changes, 3);
    EXPECT_FALSE(player.HasUncollectedRewards());
}

// Forty pasted stickers become 40 stars, enough for both cells (10 + 20). The second Initialize
// must not add them again, and the levels reached this way leave no rewards to collect.
TEST_F(Profile, OldPlayersGetStarsForWhatTheyPasted) {
    for (int i = 0; i < 40; ++i) frame::Constants::IncrementPastedStickersCount();
    for (int load = 0; load < 2; ++load) {
        player.Initialize(Road({10, 20}));
        EXPECT_EQ(player.Stars(), 40);
        EXPECT_EQ(player.Level(), 3);
        EXPECT_FALSE(player.HasUncollectedRewards());
    }
}

TEST_F(Profile, NameAndLook) {
    int changes = 0;
    auto listening = player.Changed.Subscribe([&changes] { ++changes; });
    EXPECT_EQ(player.Name(), "Player");
    EXPECT_EQ(player.Icon(), fox);
    EXPECT_EQ(player.Background(), nullptr);
    // Wide and no-break spaces are trimmed from the ends like ordinary ones, and the space inside
    // the name stays.
    player.ChangeName("\u3000  Mari gold\t\u00a0");
    EXPECT_EQ(player.Name(), "Mari gold");
    player.ChangeIcon(cat);
    EXPECT_EQ(player.Icon(), cat);
    EXPECT_EQ(changes, 2);
    // A blank name, an icon outside the list and a background when there are none are refused
    // without raising a change.
    player.ChangeName(" \n\u3000\u00a0 ");
    player.ChangeIcon(std::make_shared<engine::SpriteData>());
    player.ChangeBackground(cat);
    EXPECT_EQ(changes, 2);
    // Written past the provider's checks: with two icons, index 7 points at nothing and the first
    // icon stands in.
    repository.IconIndex = 7;
    EXPECT_EQ(player.Icon(), fox) << "a look that is gone";
}

TEST_F(Profile, TheIdStaysForEver) {
    const std::string id = player.Id();
    EXPECT_EQ(id.size(), 8u);
    EXPECT_EQ(player.Id(), id);
    // A new repository finds the same id, so it comes from storage and not from the object.
    EXPECT_EQ(PlayerInfoRepository().Id(), id);

    repository.AddStars(5);
    repository.MarkRewardCollected("level_2");
    // Clear drops the id and the stars but keeps the record of collected rewards.
    repository.Clear();
    EXPECT_NE(player.Id(), id) << "but for a new player";
    EXPECT_EQ(player.Stars(), 0);
    EXPECT_TRUE(repository.IsRewardCollected("level_2"));

    // Bytes from 248 on would make some letters likelier than others.
    std::vector<int> bytes{255, 248, 247, 0, 61, 62, 9, 10, 35, 36};
    size_t next = 0;
    // 248 is 4 * 62, so 255 and 248 are skipped and the other bytes are taken modulo 62 into
    // digits, small letters, then capitals. 247 leaves 61, which is Z, and 62 leaves 0. Eight
    // letters use up all ten bytes, and reading one more would throw.
    EXPECT_EQ(PlayerInfoRepository::CreateId([&] { return bytes.at(next++); }), "Z0Z09azA");
}

}  // namespace
}  // namespace profile
