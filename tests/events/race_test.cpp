/*
 * Tests the parts of the race beneath its windows: the bots' names, how racers score and rank, the
 * two kinds of bots, the tour's coordinator and the sequence of leagues. Temporary bots follow a
 * fixed curve over their lifetime; normal bots score event by event, pausing and resting, and hold
 * back for the player. Time stands still until Pass moves it, and bots score when Process or
 * UpdateBots is called afterwards. Bots keep their progress in the preferences, so CreateNewData
 * has to come before a bot begins a new tour.
 */
#include <algorithm>
#include <set>

#include "events/race/race_bots.h"
#include "events/race_world.h"
#include "platform/player_names.h"

namespace events {
namespace {

using frame::TimeUtils::NowTime;
using testing::ElementsAre;
using enum RewardResponseState;

TEST(BotNames, AreShortHandlesThatAllComeBeforeTheFirstReturns) {
    const auto& names = platform::PlayerNames();
    std::set<std::string> distinct(names.begin(), names.end());
    EXPECT_EQ(names.size(), 1440u);
    EXPECT_EQ(distinct.size(), 965u);
    for (const auto& name : distinct) {
        EXPECT_TRUE(name.size() >= 2 && name.size() <= 8) << name;
        EXPECT_EQ(name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789"), name.npos) << name;
    }
    engine::Random random;
    BotNames bots(random);
    // Names are listed more than once, so the draws are compared as multisets: a name listed twice
    // has to come twice, and each entry is used once before the list starts over.
    std::multiset<std::string> drawn;
    for (size_t i = 0; i < names.size(); ++i) drawn.insert(bots.GetRandomUniqueName());
    EXPECT_EQ(drawn, std::multiset<std::string>(names.begin(), names.end()));
    EXPECT_TRUE(distinct.contains(bots.GetRandomUniqueName()));
}

TEST_F(RaceTest, RacersScoreUpToTheTargetAndTheFirstThereIsAhead) {
    RacePlayer player(0, 10);
    TempBot bot({1, "milo", 2, 10}, {1, 4, 100, {}}, {NowTime(), NowTime()});
    int changes = 0;
    auto connection = player.OnScoreChanged.Subscribe([&] { ++changes; });
    player.AddScore(0);
    player.AddScore(-3);
    EXPECT_EQ(changes, 0);
    player.AddScore(4);
    Pass(5);
    // Stops at 4, level with the player but 5 seconds later. With equal scores the earlier date
    // wins, and a negative result means being ahead.
    bot.AddScore(9);
    EXPECT_EQ(bot.Score(), 4) << "its own limit";
    EXPECT_LT(player.CompareTo(&bot), 0) << "was there first";
    EXPECT_GT(bot.CompareTo(&player), 0);
    EXPECT_GT(player.CompareTo(nullptr), 0);
    player.AddScore(100);
    EXPECT_EQ(player.Score(), 10);
    const auto arrived = player.AddedScoreDate();
    Pass(2);
    // At the target the score stays at 10, but the date moves on and the change is still reported.
    // That makes the third change, after the 4 points and the capped 100.
    player.AddScore(1);
    EXPECT_TRUE(player.Score() == 10 && arrived < player.AddedScoreDate());
    EXPECT_EQ(changes, 3);
}

TEST_F(RaceTest, TemporaryBotsFollowTheirCurve) {
    struct {
        std::vector<SpeedPreset> curve;
        // Each curve entry is a share of the time and a share of the score. At 0.75 the first
        // entry is complete and half of the second is done: 0.8 + 0.1 = 0.9. A curve that ends
        // early keeps its sum, an entry without length counts at once, and a negative time or an
        // empty curve gives 0.
        float time, score;
    } rows[] = {{{{0.5f, 0.8f}, {0.5f, 0.2f}}, 0.25f, 0.4f}, {{{0.5f, 0.8f}, {0.5f, 0.2f}}, 0.5f, 0.8f},
                {{{0.5f, 0.8f}, {0.5f, 0.2f}}, 0.75f, 0.9f}, {{{0.5f, 0.8f}, {0.5f, 0.2f}}, 2, 1},
                {{{0.2f, 0.3f}, {0.2f, 0.3f}}, 0.9f, 0.6f},  {{{0, 0.5f}, {1, 0.5f}}, 0, 0.5f},
                {{{0.5f, 0.8f}, {0.5f, 0.2f}}, -0.1f, 0},    {{}, 0.5f, 0}};
    for (const auto& row : rows) {
        TempBot bot({1, "", 0, 100}, {1, 100, 100, row.curve}, {NowTime(), NowTime()});
        EXPECT_FLOAT_EQ(bot.CalculateScoreProgress(row.time), row.score) << row.time;
    }
    // Begins in 5 seconds and has a lifetime of 0, which could not serve as a divisor for the
    // progress.
    TempBot bot({1, "", 0, 100}, {1, 100, 0, {}}, {NowTime().AddSeconds(5), NowTime().AddSeconds(60)});
    bot.Process();
    EXPECT_EQ(bot.Score(), 0) << "has not begun";
    Pass(5);
    bot.Process();
    EXPECT_EQ(bot.Score(), 100) << "without a lifetime it is there at once";
}

class BotTest : public RaceTest {
  protected:
    // A bot with id 1 in a tour that starts now and lasts the given seconds. All bots made here
    // store under the same id, so a later one takes over what an earlier one left unless
    // CreateNewData is called.
    NormalBot Bot(const NormalBotSettings& settings, int seconds = 3600) {
        return {
            {1, "milo", 0, 1000}, settings, {NowTime(), NowTime().AddSeconds(seconds), 1, 5}, player, random};
    }
    std::shared_ptr<RacePlayer> player = std::make_shared<RacePlayer>(0, 1000);
};

TEST_F(BotTest, NormalBotsWaitForThePlayerAtTheirLimit) {
    NormalBotSettings settings = Runner(1);
    settings.MinimalTargetScore = {3, 4};
    NormalBot bot = Bot(settings);
    bot.CreateNewData();
    auto after = [&](double seconds) {
        Pass(seconds);
        bot.Process();
        return bot.Score();
    };
    // The first point comes after 5 seconds and the next ones 10 seconds apart, so 15 seconds give
    // 2. The bot then stops at its least score or at twice the player's, whichever is more.
    EXPECT_EQ(after(4), 0);
    EXPECT_EQ(after(1), 1);
    EXPECT_EQ(after(10), 2);
    EXPECT_EQ(after(1000), 3) << "the least it reaches alone";
    player->AddScore(4);
    EXPECT_EQ(after(10), 4);
    EXPECT_EQ(after(1000), 8) << "twice the player's score";
    player->AddScore(900);
    // 2025 seconds have passed by now, which leaves 1575 of the 3600: 157 events of ten seconds
    // each. Waiting longer adds nothing, as the tour is over.
    EXPECT_EQ(after(5000), 8 + 157) << "an event each ten seconds, until the tour's end";
    EXPECT_EQ(after(5000), 8 + 157);
}

TEST_F(BotTest, StandWhereTheyWouldStandHadTheGameStayedOpen) {
    // Raises the bot's limit far enough that waiting for the player does not level the scores.
    player->AddScore(900);
    NormalBotSettings settings = Runner(1);
    settings.OnlineTime = {40, 90};
    settings.AfkTime = {30, 200};
    settings.CooldownTime = {4, 9};
    std::vector<int> scores;
    // The race is watched all the time, looked at twice, or closed from its start until after its end.
    for (const std::vector<double>& visits :
         {std::vector<double>(5000, 1.0), {1700, 3300}, {1, 86400.0 * 40}}) {
        // The same seed for each way of visiting, so equal scores mean that the draws depend on
        // the bot's own events and not on how often Process is called.
        engine::Random same(11);
        auto make = [&] {
            return NormalBot({1, "milo", 0, 1000}, settings, {NowTime(), NowTime().AddSeconds(3600), 1, 5},
                             player, same);
        };
        NormalBot bot = make();
        bot.CreateNewData();
        for (double seconds : visits) {
            Pass(seconds);
            bot.Process();
        }
        scores.push_back(bot.Score());
    }
    // Rules out that the three scores agree just because the bot never played.
    EXPECT_GT(scores[0], 100);
    EXPECT_THAT(scores, ElementsAre(scores[0], scores[0], scores[0]));
}

TEST_F(BotTest, AnySettingsAndAnyStoredStateComeToAnEnd) {
    NormalBotSettings settings = Runner(1);
    // Negative and upside down. After Validate these ranges must still let time advance from one
    // event to the next, or catching up would not end.
    settings.OnlineTime = settings.AfkTime = settings.CooldownTime = {-5, -9};
    settings.Validate();
    player->AddScore(900);
    NormalBot bot = Bot(settings, 7200);
    bot.CreateNewData();
    engine::Preferences::SetInt("race_bot_is_online_1", 77);
    // Far past the end of the tour. More than 900 points in 7200 seconds means less than 8 seconds
    // for each, so the odd stored value 77 did not leave the bot resting.
    Pass(1e6);
    bot.Process();
    EXPECT_GT(bot.Score(), 900) << "played at full speed";

    // A stored moment long before the tour: its life is not played from there.
    engine::Preferences::SetInt("race_bot_next_score_1_year", 1900);
    bot.Process();

    // The device's clock went back: the bot rests until its next moment comes.
    StartAt(NowTime().AddSeconds(-2e6));
    const int score = bot.Score();
    bot.Process();
    EXPECT_EQ(bot.Score(), score);
}

TEST_F(BotTest, ANewTourForgetsTheLastOne) {
    NormalBotSettings settings = Runner(1);
    settings.OnlineTime = {50, 50};
    settings.AfkTime = {500, 500};
    NormalBot bot = Bot(settings);
    bot.CreateNewData();
    player->AddScore(900);
    // 50 seconds of play are over, and the rest would last until 550. The next bot has the same id
    // and must not inherit it.
    Pass(60);
    bot.Process();  // rests now
    NormalBot again = Bot(settings);
    again.CreateNewData();
    EXPECT_EQ(again.Score(), 0);
    // Points at 5, 15, 25, 35 and 45 seconds make 5, still within the 50 seconds of play.
    Pass(45);
    again.Process();
    EXPECT_EQ(again.Score(), 5) << "active from the start, for as long as an active time lasts";
}

// --- The tour ---

class TourTest : public RaceTest {
  protected:
    // Starts a fresh tour, also in place of an earlier one in the same test. The start time is set
    // before the racers are created, and the view is filled once they exist.
    void Begin(RaceOneTourConfig tour, std::vector<TempBotSettings> temp = {},
               std::vector<NormalBotSettings> normal = {}) {
        data.emplace(std::vector{std::move(tour)}, 1,
                     BotConfigCollection{{{{"", std::move(normal), std::move(temp)}}}});
        coordinator.emplace(*data, IconsCount, view, random);
        data->SetStartNowTime();
        coordinator->CreateEntities(true);
        coordinator->InitializeRaceView(true);
    }
    /// Runs to the target in so many seconds.
    static TempBotSettings Sprinter(int seconds, int score = 10) { return {1, score, seconds, {{1, 1}}}; }
    // Passing time does not move the rivals by itself; the update does.
    void Wait(double seconds) {
        Pass(seconds);
        coordinator->UpdateBots();
    }
    RacePlayer& Player() { return *coordinator->RacePlayer(); }

    std::optional<RaceDataWrapper> data;
    std::optional<RaceTourCoordinator> coordinator;
};

TEST_F(TourTest, TheFieldIsRankedWithThePlayerInItsMiddle) {
    Begin(Tour(10, 2), {{4, 10, 1000, {{1, 1}}}});
    EXPECT_EQ(Player().Position, 3);
    EXPECT_FALSE(Player().IsPrizePosition);
    Player().AddScore(1);
    EXPECT_EQ(Player().Position, 1);
    EXPECT_TRUE(Player().IsPrizePosition);
    EXPECT_EQ(view.updated.EntitiesData.size(), 5u);

    // After a restart all racers are the same.
    auto describe = [&] {
        // The player, whose Id is 0, is left out, and a set ignores the order, so just the rivals'
        // identity and scores are compared.
        std::set<std::string> racers;
        for (const auto& racer : coordinator->SortedEntities())
            if (racer->Id > 0)
                racers.insert(std::to_string(racer->Id) + racer->Name() + std::to_string(racer->IconId()) +
                              std::to_string(racer->Score()));
        return racers;
    };
    // 300 of 1000 seconds bring the rivals to 3 of 10 points, so there are scores to restore and
    // not just zeros.
    Wait(300);
    const auto before = describe();
    coordinator->CreateEntities(false);
    EXPECT_EQ(describe(), before);
}

TEST_F(TourTest, EndsForThePlayer) {
    // The rivals move first and the player scores afterwards. In "out of time in a prize place"
    // the slow rival has about 4 points after 3700 seconds, so 9 points hold second place, yet
    // time over brings no reward. Without prizes the tour ends at once, and a player alone has
    // position 0.
    struct {
        const char* what;
        std::vector<int> sprints;  ///< Seconds that each rival takes.
        int prizes;
        double seconds;
        int scored;
        RewardResponseState state;
        int position;
    } rows[] = {
        {"first at the target", {900, 900}, 2, 60, 10, Available, 1},
        {"second at the target", {30, 900}, 2, 60, 10, Available, 2},
        {"all prizes taken", {30, 40}, 2, 60, 9, NotTakePrizePlace, 3},
        {"out of time in a prize place", {30, 9000}, 2, 3700, 9, TourTimeOver, 2},
        {"no prizes at all", {900}, 0, 1, 0, NotTakePrizePlace, 2},
        {"alone", {}, 1, 4000, 10, TourTimeOver, 0},
    };
    for (const auto& row : rows) {
        std::vector<TempBotSettings> rivals;
        for (int seconds : row.sprints) rivals.push_back(Sprinter(seconds));
        Begin(Tour(10, row.prizes), rivals);
        Wait(row.seconds);
        Player().AddScore(row.scored);
        EXPECT_TRUE(coordinator->IsEndRace()) << row.what;
        const EndTourResponse response = coordinator->GetEndTourResponse();
        EXPECT_EQ(response.State, row.state) << row.what;
        EXPECT_EQ(response.PlayerPosition, row.position) << row.what;
        EXPECT_EQ(response.Reward != nullptr, row.state == Available) << row.what;
        EXPECT_EQ(view.type == TourPanelType::Win, row.state == Available) << row.what;
    }
}

TEST_F(TourTest, AMonthAwayIsCaughtUpInOneUpdate) {
    // The player stays at 0, so twice that score sets no higher limit and each rival stops at its
    // least score of 500.
    NormalBotSettings busy = Runner(4);
    busy.MinimalTargetScore = {500, 500};
    busy.CooldownTime = {1, 1};
    Begin(Tour(1000, 3), {}, {busy});
    const int before = view.updates;
    Wait(86400 * 30);
    // A single refresh of the view for the whole month, not one for each of the 500 points.
    EXPECT_EQ(view.updates, before + 1);
    for (const auto& racer : coordinator->SortedEntities())
        EXPECT_EQ(racer->Score(), racer->Id == 0 ? 0 : 500);
}

TEST_F(RaceTest, LeaguesFollowOneAnotherAndTheLastOneStays) {
    RaceDataWrapper data({Tour(1, 1), Tour(2, 1), Tour(3, 1)}, 1, {});
    std::vector<int> targets;
    for (int i = 0; i < 5; ++i) {
        // The index climbs to 5 while the tour stays the third and last. Each step to the next
        // league also puts the attempts back to 1 and the merges to 0.
        targets.push_back(data.CurrentTour().TargetScore);
        data.IncrementAttemptCount();
        data.IncrementMergeCount();
        EXPECT_EQ(data.AttemptValue(), 2);
        data.IncrementLeagueIndex();
        EXPECT_EQ(data.AttemptValue(), 1);
        EXPECT_EQ(data.MergeCount(), 0);
    }
    EXPECT_THAT(targets, ElementsAre(1, 2, 3, 3, 3));
    EXPECT_EQ(data.LeagueIndex(), 5);
    // With no bots configured there is an empty list of rivals, even for an index beyond the
    // tours.
    EXPECT_TRUE(data.Rivals().NormalBotSettings.empty());
}

}  // namespace
}  // namespace events
