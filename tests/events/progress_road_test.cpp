/*
 * Tests the progress road from its rules to its screen: which books a stage takes, when its prize
 * can be claimed, how cells and road are laid out, and what a player sees and is paid. The first
 * fixture works on bare models and a clock value of its own; the second runs the event, its window
 * and the services around them. In both, building the model or the wrapper again stands for a
 * restart, so whatever survives must have been saved. Books are finished through their
 * repositories, and the road finds that out by itself.
 */
#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "config/shipped_only.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/shop/daily_tasks_pinata_message.h"
#include "events/progress_road/progress_road_cells.h"
#include "events/progress_road/progress_road_event.h"
#include "events/progress_road/progress_road_view.h"
#include "events/progress_road/road_authoring.h"
#include "events/rewards_screen.h"
#include "frame/clock.h"
#include "profile/player_info_provider.h"
#include "ui/preview_fetcher.h"

namespace events {
namespace {

using content::StickerBookRepository;
using testing::ElementsAre;

// Ids are single letters from "a" on, so count should not go beyond 26.
content::LevelsConfiguration Books(int count) {
    content::LevelsConfiguration configuration;
    for (int i = 0; i < count; ++i) {
        const std::string id(1, char('a' + i));
        configuration.LevelInfos.push_back({.Id = id, .LevelName = "Book " + id, .BundleName = id});
    }
    return configuration;
}

class ProgressRoadBooks : public frame::ClockTest {
  protected:
    // Five books, "a" to "e"; the orders expected below rest on this.
    ProgressRoadBooks() { levels.Initialize(Books(5)); }
    static void Open(const char* id) { StickerBookRepository(id).SetStickerBookOpened(); }
    static void Finish(const std::string& id) { StickerBookRepository(id).SilentSetStickerBookComplete(); }
    std::unique_ptr<ProgressRoadModel> Road(const std::string& event = "road") {
        // The settings are copied at each call, so a test changes config or now first and then
        // calls Road() to see the effect, as after a restart.
        return std::make_unique<ProgressRoadModel>(event, std::make_shared<ProgressRoadEventConfig>(config),
                                                   levels, now);
    }

    content::LevelConfigsContainer levels;
    // The first set-up is off, so the second is chosen: two books in 1000 seconds for 10, then
    // three books in 2000 seconds for 20.
    ProgressRoadEventConfig config{
        .Configurations = {
            {.Id = 1, .ExpressionCondition = "false", .Stages = {{.Count = 9}}},
            {.Id = 2, .ExpressionCondition = "true", .Stages = {{2, 1000, {{}, 10}}, {3, 2000, {{}, 20}}}}}};
    TimeSave now{2025, 3, 6, 12};
};

TEST_F(ProgressRoadBooks, StandInTheOrderOfPlay) {
    EXPECT_THAT(SelectRoadBooks(levels, 2), ElementsAre("a", "b")) << "none is open yet";
    EXPECT_THAT(SelectRoadBooks(levels, 0), ElementsAre());
    // "a" is both opened and finished, and finished wins, so only "d" counts as begun. Then
    // follows "b", the first in the catalogue that is not finished.
    Finish("a"), Finish("c");
    Open("a"), Open("d");
    EXPECT_THAT(SelectRoadBooks(levels, 2), ElementsAre("d", "b")) << "first what is begun, as on the board";
    Finish("d");
    EXPECT_THAT(SelectRoadBooks(levels, 2), ElementsAre("b", "e"));
    // With all five originals done, the second round begins. "b 2" is finished already, so it is
    // left out, and the fifth place goes to "a 3" from the third round.
    Finish("b"), Finish("e"), Finish("b 2");
    EXPECT_THAT(SelectRoadBooks(levels, 5), ElementsAre("a 2", "c 2", "d 2", "e 2", "a 3"));
    levels.Initialize({});
    EXPECT_THAT(SelectRoadBooks(levels, 5), ElementsAre()) << "and an empty catalogue ends";
}

TEST_F(ProgressRoadBooks, LeadToAPrizeStageByStage) {
    auto road = Road();
    EXPECT_EQ(road->CellCount(), 2);
    EXPECT_EQ(road->GetCell(0).LevelName, "Book a");
    Finish("a");
    EXPECT_FALSE(road->TryClaimReward(now));
    Finish("b");
    // The stage lasts 1000 seconds, and its last moment is already outside. The refusal changes
    // nothing, since one second earlier the claim below still succeeds.
    EXPECT_FALSE(road->TryClaimReward(now.AddSeconds(1000))) << "too late";
    now = now.AddSeconds(999);
    EXPECT_EQ(road->TryClaimReward(now)->Amount, 10);
    // The road has moved on to its second stage, where no book is finished yet.
    EXPECT_FALSE(road->TryClaimReward(now));

    road = Road();  // after a restart
    EXPECT_EQ(road->StageNumber(), 2);
    // The new stage's 2000 seconds run from the claim, where now still stands.
    EXPECT_EQ(road->StageEndTime(), now.AddSeconds(2000));
    for (auto id : {"c", "d", "e"}) Finish(id);
    EXPECT_EQ(road->TryClaimReward(now)->Amount, 20);
    EXPECT_TRUE(road->IsEventComplete());
    EXPECT_FALSE(Road()->HasReward(now));

    // Another event id starts at the first stage again. The five books are finished by now, so its
    // road begins with the second round.
    auto next = Road("next");
    EXPECT_EQ(next->StageNumber(), 1);
    EXPECT_EQ(next->GetCell(0).StickerBookId, "a 2");
    EXPECT_EQ(next->GetCell(0).LevelName, "Book a") << "a repetition looks like its original";
    EXPECT_TRUE(Road()->IsEventComplete()) << "the clock was ahead for a moment";
}

TEST_F(ProgressRoadBooks, PayOnceWhatTheyWonThoughTheSettingsHaveNoRoadAnyMore) {
    // Thrown away at once, but needed: it picks "a" and "b" for the stage while they are
    // unfinished.
    Road();
    Finish("a"), Finish("b");
    // Records the win while the stage is running. Without it the claim below would come 30 days
    // late and from settings that no longer hold a road.
    Road()->NoticeWin(now);
    config.Configurations.clear();
    now = now.AddDays(30);
    const auto reward = Road()->TryClaimReward(now);
    ASSERT_TRUE(reward);
    EXPECT_EQ(reward->Amount, 10);
    EXPECT_FALSE(Road()->TryClaimReward(now));
}

TEST_F(ProgressRoadBooks, AreThoseThatTheBoardOpensNextAfterAnUpdateToo) {
    config.Configurations[1].Stages[0].Count = 3;
    // Builds a road anew for each look, so it shows what was saved and not what an older model
    // remembers.
    auto books = [this] {
        const auto road = Road();
        std::vector<std::string> ids;
        for (int i = 0; i < road->CellCount(); ++i) ids.push_back(road->GetCell(i).StickerBookId);
        return ids;
    };
    // A begun book goes first, ahead of "a", which comes earlier in the catalogue.
    Open("b");
    EXPECT_THAT(books(), ElementsAre("b", "a", "c"));
    content::LevelsConfiguration update = Books(5);
    // Put before "a", so it takes the place right after the begun "b" and pushes "c" out of the
    // three.
    update.LevelInfos.insert(update.LevelInfos.begin(), {.Id = "new"});
    levels.Initialize(update);
    EXPECT_THAT(books(), ElementsAre("b", "new", "a"));

    levels.Initialize(Books(5));
    // The flag is global. It is set back two lines below, or it would reach tests that run later
    // in the same process.
    config::UseShippedOnly = true;
    EXPECT_THAT(books(), ElementsAre("b", "new", "a")) << "the server may still have it";
    config::UseShippedOnly = false;
    EXPECT_THAT(books(), ElementsAre("b", "new", "a")) << "a withdrawn one counts as finished";
}

TEST_F(ProgressRoadBooks, SurviveWhatTheSettingsOrTheSaveDo) {
    Road();
    // The saved road points to set-up 2, which no longer exists under that id.
    config.Configurations[1].Id = 7;
    EXPECT_EQ(Road()->CellCount(), 2) << "its set-up is gone: another";
    config.Configurations[1].Stages.clear();
    EXPECT_FALSE(Road()->HasStages());
    config.Configurations.clear();
    EXPECT_FALSE(Road()->HasStages());
    config.Configurations = {{.Id = 2, .ExpressionCondition = "true", .Stages = {{2, 1000}}}};
    // A number stands where a list of ids belongs, so the save can't be read. The road begins
    // afresh and the text is kept under a second key.
    engine::Preferences::SetString(ProgressRoadModel::SaveKey, R"({"_selectedCoreIds": 5})");
    EXPECT_EQ(Road()->CellCount(), 2);
    EXPECT_NE(engine::Preferences::GetString(std::string(ProgressRoadModel::SaveKey) + "_unreadable"), "");
    Errors();
}

TEST(ProgressRoadCells, StandApartFromEachOther) {
    using namespace ProgressRoadCellPositioner;
    EXPECT_TRUE(GetNormalizedPositions(0).empty());
    EXPECT_EQ(GetNormalizedPositions(1)[0], engine::Vec2(0.5f, 0.5f));
    // The fourth of six, picked as a sample of the finished positions.
    EXPECT_NEAR(GetNormalizedPositions(6)[3].y, 0.649f, 0.001f);
    for (int count = 1; count <= 30; ++count) {
        const auto places = GetNormalizedPositions(count);
        ASSERT_EQ(int(places.size()), count);
        std::vector<engine::Vec2> room;
        // Normalized places are stretched to a field of 1080 by 809, so the distances below are in
        // its units.
        for (auto place : places) room.push_back(place * engine::Vec2(1080, 809));
        // Compares neighbours along the road, not each pair of cells.
        for (size_t i = 1; i < room.size(); ++i) EXPECT_GT(glm::distance(room[i], room[i - 1]), 100);
        const Road road = LayRoad(room, 60, 1020);
        ASSERT_EQ(int(road.Stops.size()), count);
        // 540 is the middle of the 1080 wide field, so the first point lies well beyond its edge.
        EXPECT_GT(std::abs(road.Points.front().x - 540), 1920) << "it begins on a tablet's screen";
        // Stops are indices into Points, and each must land on its own cell.
        for (int i = 0; i < count; ++i)
            EXPECT_LT(glm::distance(road.Points[road.Stops[size_t(i)]], room[size_t(i)]), 0.1f);
        // Bounds the steps between successive points, so the road has no gaps or jumps.
        for (size_t i = 1; i < road.Points.size(); ++i)
            EXPECT_LT(glm::distance(road.Points[i], road.Points[i - 1]), 40) << count;
    }
    EXPECT_EQ(GetTargetCellWidth(3), 365);
    EXPECT_EQ(GetTargetCellWidth(17), 221);
    EXPECT_EQ(GetTargetCellWidth(18), 220);
}

TEST(ProgressRoadShipped, StagesHaveBooksTimeAndAPrize) {
    // Without overrides these are the shipped settings; a stage with no books, time or prize could
    // not be played.
    test::Settings settings;
    const auto config = config::GetConfig<ProgressRoadEventConfig>();
    ASSERT_FALSE(config->Configurations.empty());
    for (const auto& info : config->Configurations) {
        EXPECT_FALSE(info.ExpressionCondition.IsNone());
        ASSERT_FALSE(info.Stages.empty());
        for (const auto& stage : info.Stages)
            EXPECT_TRUE(stage.Count > 0 && stage.Seconds > 0 && stage.Reward.Amount > 0);
    }
}

class ProgressRoadScreen : public RewardsScreen {
  protected:
    // Nine stages of 259200 seconds, which is three days each. The first pays a chest, the second
    // 30 gems and the others 50, and the book counts differ so that many layouts can be shown.
    ProgressRoadScreen()
        : RewardsScreen(
              {{"ProgressRoadEventConfig", R"({"Configurations": [{"ExpressionCondition": "true", "Stages": [
              {"Count": 3, "Seconds": 259200, "Reward": {"Type": 12, "Amount": 1, "Id": "chest_3"}},
              {"Count": 5, "Seconds": 259200, "Reward": {"Amount": 30}},
              {"Count": 7, "Seconds": 259200, "Reward": {"Amount": 50}},
              {"Count": 1, "Seconds": 259200, "Reward": {"Amount": 50}},
              {"Count": 4, "Seconds": 259200, "Reward": {"Amount": 50}},
              {"Count": 9, "Seconds": 259200, "Reward": {"Amount": 50}},
              {"Count": 10, "Seconds": 259200, "Reward": {"Amount": 50}},
              {"Count": 12, "Seconds": 259200, "Reward": {"Amount": 50}},
              {"Count": 17, "Seconds": 259200, "Reward": {"Amount": 50}}]}]})"}}) {
        // The event gets just a row and a callback, so the catalogue has to reach it through the
        // service container. It is registered before the event is built.
        auto& levels = frame::AllServices::Container().RegisterSingle<content::ILevelConfigsContainer>(
            std::make_unique<content::LevelConfigsContainer>());
        content::LevelsConfiguration books = Books(26);
        const char* names[] = {"Little Garden", "Sunny Farm", "Polar Friends", "Deep in the Forest",
                               "All Aboard!"};
        // Twenty-six books share five names: "f", at index 5, is a "Little Garden" again like "a".
        for (size_t i = 0; i < books.LevelInfos.size(); ++i) books.LevelInfos[i].LevelName = names[i % 5];
        levels.Initialize(books);
        // Answers at once, with a picture picked by the id's first letter: 'a' is 97, and 97 % 3 =
        // 1 gives "picture". Requests of other kinds get no answer.
        ui::IconFetcher::Source = [](auto kind, const std::string& id, const auto& answer) {
            const char* pictures[] = {"gallery", "picture", "map"};
            if (kind == ui::IconFetcher::Kind::StickerBookColorPreview)
                answer(engine::Sprites::Get(pictures[id[0] % 3]));
        };
        frame::AllServices::Container().RegisterSingle<profile::IPlayerInfoProvider>(
            std::make_unique<profile::PlayerInfoProvider>(std::vector{engine::Sprites::Get("avatar_2")},
                                                          std::vector{engine::Sprites::Get("frame_1")}));
        row->Id = "road";
        row->UniqueEventType = live::UniqueEventType::ProgressRoad;
        row->Start = {2025, 3, 1}, row->CriticalStart = row->End = {2025, 4, 1};
        event = std::make_shared<ProgressRoadEventWrapper>(row, [] { return 1; });
        view = &popUps->GetPopUp<ProgressRoadView>();
    }
    // The source is static and would outlive this fixture, so it is cleared.
    ~ProgressRoadScreen() override { ui::IconFetcher::Source = {}; }
    /// What the event's views see.
    ProgressRoadModel* Road() const {
        // Brings the road up to date with the clock and the saves before handing it out. The
        // result is null once the event has ended, so tests check it where that can happen.
        event->UpdateRoad();
        return event->Road();
    }
    void Finish(int count) {
        // Counts from the first cell, finished or not: Finish(2) and then Finish(3) adds one book.
        // A count beyond the cells stops at the last one.
        for (int i = 0; i < Road()->CellCount() && i < count; ++i)
            StickerBookRepository(Road()->GetCell(i).StickerBookId).SilentSetStickerBookComplete();
    }
    void FinishStage() {
        Finish(Road()->CellCount());
        // Tells the hub as the game does after a book, so that the win is noted while the stage
        // still runs. Finish alone leaves this out.
        hub->CompleteClassicStickerBook();
    }
    // Plays a restart at the given time: a new wrapper on the same row, then the payment of what
    // an ended event still owes.
    void StartGame(const TimeSave& time) {
        StartAt(time);
        event = std::make_shared<ProgressRoadEventWrapper>(row, [] { return 1; });
        event->GiveUnfinished();
    }

    live::EventRow row = std::make_shared<live::UniqueEventInfo>();
    std::shared_ptr<ProgressRoadEventWrapper> event;
    ProgressRoadView* view;
};

TEST_F(ProgressRoadScreen, CelebratesBooksAndGivesThePrize) {
    ASSERT_TRUE(event->ShowProgressRoad(true));
    EXPECT_FALSE(event->ShowProgressRoad(true)) << "it is open";
    Pass(1.5f);
    {
        using namespace ProgressRoadCellPositioner;
        // Measures the places back from the laid out nodes, which must give the table they came
        // from.
        const auto places = CalculateNormalizedPositionsFromHierarchy(view->Books());
        ASSERT_EQ(places.size(), 3u);
        for (size_t i = 0; i < places.size(); ++i)
            EXPECT_LT(glm::distance(places[i], GetNormalizedPositions(3)[i]), 0.001f);
        EXPECT_EQ(FormatPositionsAsCode({places[0]}, 3), "// 3 books\n{0.6750f, 0.2500f},\n");
        // The number after the underscore counts, not the copy number in brackets; a name without
        // one gives -1.
        EXPECT_EQ(ExtractIndex("Cell_12 (3)"), 12);
        EXPECT_EQ(ExtractIndex("Cell"), -1);
    }
    Show("road_3");
    // What the prize holds is told unasked, so a tap anywhere must take it away.
    const auto& message = *view->GetNode().GetInChildren<economy::DailyTasksPinataMessage>();
    EXPECT_TRUE(message.IsOpen());
    Tap(view->Books());
    EXPECT_FALSE(message.IsOpen());
    // Tells what is left rather than the stage's size: 3 here, and 1 in the singular after two are
    // finished.
    EXPECT_TRUE(Find(view->GetNode(), "Complete 3 stickerbooks before time runs out"));
    Finish(2);
    Pass(4);
    EXPECT_TRUE(Find(view->GetNode(), "2 / 3"));
    EXPECT_TRUE(Find(view->GetNode(), "Complete 1 stickerbook before time runs out"));
    Show("road_travelling");
    // Two are finished already, so this adds the third and completes the stage.
    Finish(3);
    Pass(5);
    Show("road_reward");
    ASSERT_TRUE(Find(view->GetNode(), "Collect"));
    Tap(*Find(view->GetNode(), "Collect"));
    EXPECT_EQ(Road()->StageNumber(), 2);
}

TEST_F(ProgressRoadScreen, ClosesWhenTheTimeIsOver) {
    event->ShowProgressRoad(false);
    Pass(1);
    // The event runs until 1 April, so it is the three-day stage that has run out, not the event.
    StartAt({2025, 3, 20});
    Pass(2);
    EXPECT_FALSE(view->IsOpen());
    // Once the time is over the event no longer opens its window. The fail pop-up below is what
    // ends it.
    EXPECT_FALSE(event->Interact({}));
    event->ShowStageFailPopUp();
    Pass(1);
    Show("road_fail");
    EXPECT_TRUE(event->IsEnded());
    EXPECT_FALSE(Road());
}

TEST_F(ProgressRoadScreen, PaysOnceWhatWasWonInTimeThoughNobodyCameForIt) {
    int gems = Gems();
    FinishStage();
    StartGame({2025, 3, 12});
    // While the event still runs, the start of the game pays nothing; TryPayWonStage does.
    EXPECT_EQ(Gems(), gems) << "the board pays it";
    ASSERT_TRUE(Road());
    EXPECT_TRUE(event->TryPayWonStage());
    EXPECT_GT(Gems(), gems) << "it was a chest";
    gems = Gems();
    EXPECT_FALSE(event->TryPayWonStage());
    EXPECT_EQ(Road()->StageNumber(), 2);

    FinishStage();
    // Two starts after the event's end: the first pays the second stage's 30, and the second must
    // not pay it again.
    for (const int day : {3, 4}) {
        StartGame({2025, 4, day});
        EXPECT_EQ(Gems(), gems + 30) << "the event is over";
        EXPECT_FALSE(Road());
    }
    // Back within the event, the road returns at stage 3, because the second stage has been paid.
    StartGame({2025, 3, 13});
    ASSERT_TRUE(Road()) << "the clock was ahead";
    EXPECT_EQ(Road()->StageNumber(), 3);

    // Four days on, more than the three that a stage lasts, so these books are finished in vain
    // and the gems stay at + 30.
    StartAt({2025, 3, 17});
    FinishStage();
    EXPECT_FALSE(event->TryPayWonStage()) << "too late";
    StartGame({2025, 4, 5});
    EXPECT_EQ(Gems(), gems + 30);
}

TEST_F(ProgressRoadScreen, ATapOnThePrizeComesTooLate) {
    event->ShowProgressRoad(false);
    Pass(1);
    Tap(view->Books());  // What the prize holds is told unasked.
    // The counter's text leads two levels up to the node that also holds the prize.
    engine::Node& prize = *Find(view->GetNode(), "0 / 3")->Parent()->Parent()->Find("Reward");
    // No time passes before the tap, so the window is still open when the finger lands, though the
    // event ended on 1 April.
    StartAt({2025, 4, 2});
    Tap(prize);
    Pass(0.3f);
    EXPECT_FALSE(view->IsOpen());
}

TEST_F(ProgressRoadScreen, AWrongClockEndsNoStage) {
    StartAt({2025, 3, 10});
    const TimeSave end = Road()->StageEndTime();
    // Five days ahead lies beyond the stage's three days, two days back lies before its start.
    // Only the first may end the visit.
    for (const int days : {5, -2}) {
        StartAt(TimeSave{2025, 3, 10}.AddDays(days));
        auto visit = std::make_shared<ProgressRoadEventWrapper>(row, [] { return 1; });
        visit->UpdateRoad();
        ASSERT_TRUE(visit->Road());
        if (visit->IsStageExpired()) visit->ShowStageFailPopUp();
        EXPECT_EQ(visit->IsEnded(), days > 0);
        StartAt({2025, 3, 11});
        // A new wrapper at a proper time must find the road again with its old end, so neither
        // wrong clock was saved.
        visit = std::make_shared<ProgressRoadEventWrapper>(row, [] { return 1; });
        visit->UpdateRoad();
        ASSERT_TRUE(visit->Road());
        EXPECT_EQ(visit->Road()->StageEndTime(), end);
    }
}

TEST_F(ProgressRoadScreen, LooksGoodWithAnyNumberOfBooks) {
    for (int stage = 0; stage < 8; ++stage) {
        // The longest stage has 17 books, so 20 finishes whichever is current. The claim then
        // moves on, and the loop shows stages two to nine.
        Finish(20);
        Road()->TryClaimReward(frame::TimeUtils::NowTime());
        // Leaves two books finished on the new stage, so the picture has both kinds of cells where
        // there are more than two.
        Finish(2);
        event->ShowProgressRoad(true);
        Pass(4);
        Show("road_" + std::to_string(Road()->CellCount()));
        const engine::Node& books = view->Books();
        ASSERT_EQ(int(books.ChildCount()), Road()->CellCount());
        for (size_t i = 0; i < books.ChildCount(); ++i) {
            const engine::Box book = books.Child(i).WorldRect(), screen = engine::View::World();
            // Checks the left and right edges alone; the height is not compared.
            EXPECT_TRUE(book.min.x >= screen.min.x && book.max.x <= screen.max.x) << i;
            // Compares each book with the earlier ones, so each pair is looked at once.
            for (size_t other = 0; other < i; ++other)
                EXPECT_FALSE(book.Overlaps(books.Child(other).WorldRect())) << i << " and " << other;
        }
        // An open window refuses to be shown again, so it has to close before the next stage.
        view->HidePopUp();
        Pass(0.5f);
    }
}

}  // namespace
}  // namespace events
