/*
 * Simulates whole tours of the race with the shipped settings, for three styles of play, and
 * checks that quicker play takes first place more often. Play runs one tour on the test clock: it
 * draws waits, lets the rivals move in small steps, scores for the player and adds the result to
 * an Outcome. The test repeats this for each tour of the first race, sums the Outcomes by style
 * and compares their shares of first places. RACE_TOURS sets how many tours are played and has the
 * table printed.
 */
#include <fmt/format.h>

#include <cstdlib>

#include "config/shipped_defaults.h"
#include "engine/game_loop.h"
#include "events/race_world.h"

namespace events {
namespace {

/// How someone plays: merges one after another for a while, then does something else.
struct PlayStyle {
    const char* name;
    FloatRange merge, session, absence;  ///< Seconds.
};
constexpr int Places = 4;  ///< The last place stands for no prize.

struct Outcome {
    // Indices 0 to 2 stand for places 1 to 3 and index 3 for no prize, so the entries add up to
    // tours.
    int tours = 0, places[Places] = {};
    /// When the final place was taken, in thirds of the tour; and how long tours took.
    int decided[3] = {};
    double seconds = 0;
    // In percent: 5 of 20 tours give 25. Before the first tour the divisor is 1, which avoids a
    // division by zero.
    float Share(int count) const { return 100.f * float(count) / float(std::max(tours, 1)); }
    void operator+=(const Outcome& other) {
        tours += other.tours;
        seconds += other.seconds;
        for (int i = 0; i < Places; ++i) places[i] += other.places[i];
        for (int i = 0; i < 3; ++i) decided[i] += other.decided[i];
    }
};

/// Plays tours of the shipped race as people would. The table in assets/config/race_balance.md is made with
///
///     RACE_TOURS=10000 build/test/events_tests --gtest_filter='RaceBalance.*'
class RaceBalance : public RaceTest {
  protected:
    static std::string Shipped(const char* key) {
        return config::ShippedDefaults(engine::GameLoop::ContentFolder() / "config/settings").Value(key);
    }
    void Play(RaceDataWrapper& data, const PlayStyle& style, Outcome& outcome) {
        auto draw = [&](const FloatRange& range) { return double(random.Range(range.Min, range.Max)); };
        RaceTourCoordinator coordinator(data, IconsCount, view, random);
        data.SetStartNowTime();
        coordinator.CreateEntities(true);
        const auto player = coordinator.RacePlayer();
        double passed = 0, sessionEnd = draw(style.session), placeSince = 0;
        for (int place = 0; !coordinator.IsEndRace();) {
            double wait = draw(style.merge);
            // The wait becomes an absence, and the next session is counted from its end: at 700
            // with an absence of 300 and a session of 800, sessionEnd becomes 1800.
            if (passed > sessionEnd) {
                wait = draw(style.absence);
                sessionEnd = passed + wait + draw(style.session);
            }
            // Rivals may end the tour while the player is away.
            for (double rest = wait; rest > 0 && !coordinator.IsEndRace(); rest -= 20) {
                // A wait of 50 is played as 20, 20 and 10. The rivals are updated after each step,
                // so a change of place is noticed at most 20 seconds late.
                const double step = std::min(rest, 20.0);
                Pass(step);
                passed += step;
                coordinator.UpdateBots();
                coordinator.SortEntities();
                if (std::exchange(place, player->Position) != player->Position) placeSince = passed;
            }
            // The tour ended during the wait, so the merge that was due no longer scores.
            if (coordinator.IsEndRace()) break;
            player->AddScore(data.PointsToAdd);
            coordinator.SortEntities();
            if (std::exchange(place, player->Position) != player->Position) placeSince = passed;
        }
        const EndTourResponse response = coordinator.GetEndTourResponse();
        const bool isWon = response.State == RewardResponseState::Available;
        ++outcome.tours;
        // The state decides before the position does: a tour that ran out of time in second place
        // has a PlayerPosition of 2 and yet no prize.
        ++outcome.places[isWon ? response.PlayerPosition - 1 : Places - 1];
        // In a tour of 3600 seconds, a place held since 1000 falls into third 0 and one held since
        // 2400 into third 2. A place taken at the very end would give 3, hence the upper bound.
        ++outcome.decided[std::min(int(3 * placeSince / std::max(passed, 1.0)), 2)];
        outcome.seconds += passed;
    }
};

TEST_F(RaceBalance, KeenPlayersWinMostAndSlowOnesSometimes) {
    const auto race = frame::FromJson<RaceConfigCollection>(Shipped(RaceConfigCollection::ConfigKey));
    const auto bots = frame::FromJson<BotConfigCollection>(Shipped(BotConfigCollection::ConfigKey));
    ASSERT_FALSE(race._dataArray.empty());
    const auto& leagues = race._dataArray.front().Tours;
    const char* wanted = std::getenv("RACE_TOURS");
    // The number counts for one style and is shared among its tours: 10000 with four tours makes
    // 2500 each.
    const int tours = wanted ? std::atoi(wanted) / int(leagues.size()) : 20;

    std::string table =
        "| player | tour | 1st | 2nd | 3rd | no prize | minutes | place decided early | halfway | late |\n"
        "|---|---|--:|--:|--:|--:|--:|--:|--:|--:|\n";
    auto add = [&](const char* player, const std::string& tour, const Outcome& outcome) {
        table += fmt::format("| {} | {} |", player, tour);
        for (int count : outcome.places) table += fmt::format(" {:.0f}% |", outcome.Share(count));
        table += fmt::format(" {:.0f} |", outcome.seconds / outcome.tours / 60);
        for (int count : outcome.decided) table += fmt::format(" {:.0f}% |", outcome.Share(count));
        table += "\n";
    };
    std::vector<float> wins;
    for (const PlayStyle& style : {PlayStyle{"slow", {12, 30}, {120, 300}, {300, 1200}},
                                   PlayStyle{"middling", {7, 18}, {240, 600}, {240, 900}},
                                   PlayStyle{"keen", {4, 10}, {600, 1500}, {120, 600}}}) {
        Outcome all;
        for (const auto& tour : leagues) {
            // With a list of one, this tour is the current one whatever the league index.
            RaceDataWrapper data({tour}, race._dataArray.front().DropCount, bots);
            Outcome outcome;
            for (int i = 0; i < tours; ++i) Play(data, style, outcome);
            add(style.name, tour.TourName, outcome);
            all += outcome;
        }
        add(style.name, "all", all);
        // Added in the order slow, middling, keen, which the indices below rely on.
        wins.push_back(all.Share(all.places[0]));
        EXPECT_GT(all.decided[2], all.decided[0]) << style.name;
    }
    if (wanted) fmt::print("{}", table);
    EXPECT_GT(wins[0], 5) << table;
    EXPECT_GT(wins[1], wins[0]) << table;
    EXPECT_GT(wins[2], wins[1]) << table;
    EXPECT_GT(wins[2], 50) << table;
}

}  // namespace
}  // namespace events
