/*
 * Checks how a ranking is put together from two pages of a platform's scores, the player's
 * surroundings and the top, and how failures are answered. A hand-driven platform keeps the
 * callbacks, so the tests choose what each page holds and when it comes. Two further tests use a
 * stored table that outlives the service, and a simulated one that needs no platform.
 */
#include "services/leaderboard_service.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/local_leaderboards.h"
#include "platform/reachability.h"
#include "support/temporary_folder.h"

namespace services {
namespace {

using frame::LeaderboardUser;
using platform::ILeaderboards;
using testing::ElementsAre;

/// A games service that the test answers for.
struct Leaderboards : ILeaderboards {
    // Nothing is answered here; the callback is kept by kind and the test calls it later. The
    // throw comes before the count, so a broken call is not counted as a load.
    void LoadScores(const std::string&, Start start, int, std::function<void(Page)> done) override {
        if (throws) throw std::runtime_error("no service");
        ++loads;
        (start == Start::TopScores ? top : centered) = std::move(done);
    }
    void LoadMoreScores(const std::string&, int, int, std::function<void(Page)>) override {}
    void LoadProfiles(const std::vector<std::string>& ids,
                      std::function<void(std::vector<Profile>)> done) override {
        std::vector<Profile> profiles;
        // Answers at once but leaves "unnamed" out, so the service has to cope with a player who
        // has no profile.
        for (const auto& id : ids)
            if (id != "unnamed") profiles.push_back({id, "name of " + id});
        done(profiles);
    }
    void ReportScore(const std::string&, int value, std::function<void(bool)> done) override {
        if (done) done(value > 0);
    }
    void ShowScreen(const std::string&) override {}

    std::function<void(Page)> top, centered;
    int loads = 0;
    bool throws = false;
};

class LeaderboardTest : public testing::Test {
  protected:
    void Initialize(const char* name) {
        service.Initialize(15,
                           [this, name](bool ok) { answers.push_back(name + std::string(ok ? "+" : "-")); });
    }
    std::vector<std::string> Table() const {
        std::vector<std::string> rows;
        for (const auto& user : service.GetLeaderboard().first)
            rows.push_back(std::to_string(user.Rating) + " " + user.Username + " " +
                           std::to_string(user.Score));
        return rows;
    }
    std::unique_ptr<Leaderboards> owned = std::make_unique<Leaderboards>();
    // Taken before the pointer moves into the service, which then owns the object. The order of
    // these three fields matters, as they are initialized from top to bottom.
    Leaderboards& games = *owned;
    LeaderboardService service{std::move(owned)};
    std::vector<std::string> answers;
};

TEST_F(LeaderboardTest, MergesThePlayersSurroundingsAndTheTop) {
    EXPECT_TRUE(service.GetLeaderboard().first.empty());
    Initialize("first");
    Initialize("second");
    EXPECT_EQ(games.loads, 1);
    // The surroundings must be answered first: one load is counted so far, and the top is asked
    // for only afterwards. Rank 6 comes in both pages, and "unnamed" from the surroundings wins
    // over "twin". The rows are then sorted by rank, and the missing name becomes "User".
    games.centered({true, {{"me", 50, 7}, {"unnamed", 60, 6}}, {"me", 50, 7}});
    games.top({true, {{"best", 99, 1}, {"twin", 61, 6}}, {}});
    EXPECT_THAT(answers, ElementsAre("second+")) << "one load answers only the caller that asked last";
    EXPECT_THAT(Table(), ElementsAre("1 name of best 99", "6 User 60", "7 name of me 50"));
    EXPECT_EQ(service.GetLeaderboard().second.Id, "me");
    EXPECT_TRUE(service.IsInitialized());
}

TEST_F(LeaderboardTest, WhoeverNeverScoredStandsBelow) {
    Initialize("load");
    games.centered({true, {{"a", 3, 41}, {"b", 2, 42}}, {}});
    // An empty page counts as failed, so the load fails although the first page's rows stay. The
    // player has no score and is put behind the last row, at 42 + 1 = 43 with score 0.
    games.top({});
    EXPECT_THAT(answers, ElementsAre("load-"));
    EXPECT_FALSE(service.IsInitialized());
    EXPECT_THAT(Table(), ElementsAre("41 name of a 3", "42 name of b 2", "43 YOU 0")) << "what came stays";
    EXPECT_EQ(service.GetLeaderboard().second.Id, "player_you");

    games.throws = true;
    Initialize("broken");
    games.throws = false;
    // The exception must not leave the service believing that a load is still running, or this
    // call would never ask again. A failed first page ends the load without the top.
    Initialize("again");
    games.centered({});
    EXPECT_THAT(answers, ElementsAre("load-", "broken-", "again-"));
}

TEST(LocalLeaderboards, TenThousandPlayersAndTheRealOneAmongThem) {
    test::TemporaryFolder folder;
    // Each call builds a new service over the same folder, like a restart. Zero reports no score,
    // and everything must be answered before the call returns, as the flag is read right away.
    auto load = [&](int report) {
        LeaderboardService service(std::make_unique<platform::LocalLeaderboards>(
            folder.Path(), platform::LocalLeaderboards::Behaviour{}));
        if (report) service.SendToLeaderboard(report, [](bool isStored) { EXPECT_TRUE(isStored); });
        bool isLoaded = false;
        service.Initialize(15, [&](bool ok) { isLoaded = ok; });
        EXPECT_TRUE(isLoaded);
        return service.GetLeaderboard();
    };
    EXPECT_EQ(load(0).second.Rating, 10001);
    const LeaderboardUser beginner = load(900).second, better = load(1500).second, worse = load(10).second;
    EXPECT_EQ(beginner.Score, 900);
    EXPECT_LT(better.Rating, beginner.Rating);
    EXPECT_EQ(worse.Rating, better.Rating) << "only the best counts, also after a restart";
    const auto [users, player] = load(0);
    // Twice the 15 asked for: the top and the surroundings, with nobody listed twice.
    EXPECT_EQ(users.size(), 30u);
    for (size_t i = 1; i < users.size(); ++i) {
        EXPECT_GT(users[i].Rating, users[i - 1].Rating);
        EXPECT_LE(users[i].Score, users[i - 1].Score);
    }
}

TEST(SimulatedLeaderboard, RanksEveryoneAnewAfterEachScore) {
    engine::Random random(3);
    TestLeaderboard table(random);
    EXPECT_EQ(table.Player().Rating, 201) << "no rival has a score below 0";
    // The player is last of 201, so the page holds the 7 above and the player, with nobody below
    // and no next page.
    EXPECT_EQ(table.GetCentered().size(), 8);
    EXPECT_TRUE(table.GetNext().empty());
    table.UpdateMainPlayerScore(500);
    EXPECT_EQ(table.Player().Rating, 1);
    EXPECT_EQ(table.GetTopScores().front().Id, "player");
    EXPECT_EQ(table.GetCentered().size(), 15);
    EXPECT_EQ(table.GetNext().front().Rating, 16);
    // Paging keeps a position between calls. Going back first repeats the page from 16 that was
    // just given, and only the second call reaches rank 1.
    EXPECT_EQ(table.GetPrevious().front().Rating, 16);
    EXPECT_EQ(table.GetPrevious().front().Rating, 1);

    LeaderboardService service(nullptr);
    service.SetSimulated(true);
    service.SendToLeaderboard(100, {});
    const auto [users, player] = service.GetLeaderboard();
    EXPECT_EQ(player.Username, "YOU");
    EXPECT_EQ(player.Score, 100);
    for (size_t i = 1; i < users.size(); ++i) EXPECT_GT(users[i].Rating, users[i - 1].Rating);
}

}  // namespace
}  // namespace services
