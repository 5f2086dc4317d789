/*
 * Covers the leaderboard from its sorted rows up to the two screens that show them, and the names
 * given to its players. The data tests work on a plain table, without services. The screen tests
 * register a leaderboard service over local boards in a temporary folder before the screens are
 * set up, then send scores and read the labels that appear. Time moves only when the test passes
 * or advances it, so popups get a moment before they are looked at.
 */
#include <set>

#include "engine/layout.h"
#include "engine/preferences.h"
#include "engine/time.h"
#include "minigame/leaderboard/leaderboard_view.h"
#include "minigame/leaderboard/local_leaderboard_screen.h"
#include "minigame/leaderboard/user_names_provider.h"
#include "platform/local_leaderboards.h"
#include "services/leaderboard_service.h"
#include "support/settings.h"
#include "support/temporary_folder.h"
#include "ui/screen.h"

namespace minigame {
namespace {

using testing::ElementsAre;

// Builds rows with the ids a, b, c and so on, placed in the order given; the scores should
// therefore come in descending. Adding the same rows again must add none, because their ids are
// already known.
LeaderboardDataProvider Table(const std::vector<int>& scores) {
    LeaderboardDataProvider table;
    LeaderboardDataProvider::Rows rows;
    for (size_t i = 0; i < scores.size(); ++i) {
        LeaderboardPlayerViewData row;
        row.Id = std::string(1, char('a' + i));
        row.PlaceIndex = int(i) + 1;
        row.Score = scores[i];
        rows.push_back(row);
    }
    EXPECT_EQ(table.AddRange(rows), int(scores.size()));
    EXPECT_EQ(table.AddRange(rows), 0);
    return table;
}

// Puts id and place together, so that one string shows both the order and the renumbering: "a1 d2
// b3 ".
std::string Ids(const LeaderboardDataProvider::Rows& rows) {
    std::string ids;
    for (const auto& row : rows) ids += row.Id + std::to_string(row.PlaceIndex) + " ";
    return ids;
}

TEST(LeaderboardData, ABetterScoreMovesUpAtOnce) {
    // Player d begins fourth with 10 points. A tie leaves the newcomer behind: 50 goes below a,
    // and 20 below c. A score of 5 is worse than the 10 he has and changes nothing, and neither
    // does an unknown id.
    struct {
        const char* id;
        int score;
        const char* order;
    } rows[] = {{"d", 35, "a1 d2 b3 c4 e5 "}, {"d", 50, "a1 d2 b3 c4 e5 "}, {"d", 60, "d1 a2 b3 c4 e5 "},
                {"d", 20, "a1 b2 c3 d4 e5 "}, {"d", 30, "a1 b2 d3 c4 e5 "}, {"d", 5, "a1 b2 c3 d4 e5 "},
                {"a", 99, "a1 b2 c3 d4 e5 "}, {"?", 99, "a1 b2 c3 d4 e5 "}};
    for (const auto& row : rows) {
        // A new table for each row, as the update would otherwise carry over into the next case.
        auto table = Table({50, 30, 20, 10, 1});
        table.UpdateRatingForId(row.id, row.score);
        EXPECT_EQ(Ids(table.GetRange(0, 9)), row.order) << row.id << " " << row.score;
    }
}

TEST(LeaderboardData, ShowsTheTopAndThePlayersNeighbours) {
    const auto table = Table(std::vector<int>(20, 7));
    EXPECT_EQ(Ids(table.GetShown("a")), "a1 b2 c3 d4 e5 f6 ");
    // The top three come first, then the row above the player, the player and four below: k is
    // eleventh, so 10 to 15 follow. For a the two parts overlap and no row appears twice; for t
    // the list ends at 20.
    EXPECT_EQ(Ids(table.GetShown("k")), "a1 b2 c3 j10 k11 l12 m13 n14 o15 ");
    EXPECT_EQ(Ids(table.GetShown("t")), "a1 b2 c3 s19 t20 ");
    // Indices count from zero, so 20 is one past the last of twenty rows.
    EXPECT_EQ(table.GetAt(20), nullptr);
}

class LeaderboardScreen : public Screen {
  protected:
    LeaderboardScreen() {
        engine::Preferences::Close();
        frame::AllServices::Container().RegisterSingle<frame::ILeaderboardService>(
            std::make_unique<services::LeaderboardService>(std::make_unique<platform::LocalLeaderboards>(
                folder.Path(), platform::LocalLeaderboards::Behaviour{})));
        SetUpLeaderboardScreen();
    }
    // The second half of the answer is the player's own entry. It is returned as text to be
    // compared with the labels.
    std::string PlaceOfPlayer() {
        const auto player = frame::Service<frame::ILeaderboardService>().GetLeaderboard().second;
        return std::to_string(player.Rating);
    }
    test::Settings settings;
    test::TemporaryFolder folder;
    ScoreWrapper score;
};

TEST_F(LeaderboardScreen, TheBetterOfBothBestScoresHolds) {
    score.UpdateMaxValue(2400);
    auto& view = popUps->GetPopUp<LeaderboardView>();
    view.Initialize(score);
    view.ShowPopUp();
    Pass(0.6f);
    Show("leaderboard");
    std::vector<std::string> seen;
    std::vector<engine::Label*> labels;
    view.GetNode().CollectInChildren(labels);
    // Labels are collected from the whole tree, hidden ones too, so those that are switched off
    // have to be left out.
    for (const auto* label : labels)
        if (label->GetNode().IsActive()) seen.emplace_back(label->Text());
    EXPECT_THAT(seen, testing::Contains(PlaceOfPlayer())) << "that of the score that was only just sent";

    engine::Time::Advance(11);
    // A worse score reaches the wrapper later, and after the view is shown again the maximum must
    // still be 2400.
    score.UpdateMaxValue(100);
    view.ShowPopUp();
    EXPECT_EQ(score.MaxValue(), 2400) << "the board knew better";
    Pass(0.6f);
    Show("leaderboard_placed");
}

TEST_F(LeaderboardScreen, TenThousandRowsScrollLikeTen) {
    auto& service = frame::Service<frame::ILeaderboardService>();
    service.SendToLeaderboard(2400, {});
    service.ShowLeaderboardInternalUI();
    Pass(0.6f);
    Show("leaderboard_all");
    auto& screen = popUps->GetPopUp<LocalLeaderboardScreen>();
    auto* scroll = screen.GetNode().GetInChildren<engine::Scroll>();
    // The number of row nodes is noted before scrolling. It has to stay the same, which means that
    // rows are reused for other places instead of being added.
    const size_t rows = scroll->Content().ChildCount();

    // Moves in ten steps with a frame after each, 70 at a time for a distance of 700, so that the
    // list sees a drag and not one jump. Input works in screen points, hence the conversion of the
    // middle.
    auto drag = [&](float distance) {
        const engine::Vec2 middle = engine::View::WorldToScreen(scroll->GetNode().WorldRect().Center());
        engine::Input::PointerDown(1, middle);
        for (int i = 1; i <= 10; ++i) {
            engine::Input::PointerMove(1, middle + engine::Vec2(0, distance * float(i) / 10));
            loop.RunFrame();
        }
        engine::Input::PointerUp(1);
        Pass(0.5f);
    };
    auto places = [&] {
        std::vector<int> seen;
        std::vector<LeaderboardPlayerView*> views;
        scroll->Content().CollectInChildren(views);
        // Reused rows need not be children in the order they are seen, so they are sorted by
        // height, topmost first. The first label in a row must hold its place as a number, or stoi
        // throws.
        std::ranges::sort(views, std::greater(),
                          [](auto* view) { return view->GetNode().WorldPosition().y; });
        for (auto* view : views)
            if (view->GetNode().IsActive())
                seen.push_back(std::stoi(view->GetNode().GetInChildren<engine::Label>()->Text()));
        return seen;
    };
    // The way back is longer than the way there, 25 * 900 against 25 * 700, so the list is also
    // pulled against its end.
    for (float distance : {700.f, -900.f}) {
        for (int i = 0; i < 25; ++i) {
            drag(distance);
            const auto seen = places();
            // Neighbouring rows must show consecutive places; a gap or a repeat would mean that a
            // reused row kept its old content.
            for (size_t place = 1; place < seen.size(); ++place) ASSERT_EQ(seen[place], seen[place - 1] + 1);
        }
        EXPECT_EQ(scroll->Content().ChildCount(), rows);
    }
    Show("leaderboard_far");
}

TEST(UserNames, NobodyIsNamelessAndEveryoneKeepsTheName) {
    engine::Random random(2);
    UserNamesProvider names(random);
    std::set<std::string> given;
    for (int i = 0; i < 40; ++i) given.insert(names.GetUserName(std::to_string(i), i));
    // Forty players may share a name at most twice over, as 38 different ones are enough.
    EXPECT_GE(given.size(), 38) << "as good as none twice";
    // The id alone decides for a player who already has a name; the other argument no longer
    // matters.
    EXPECT_EQ(names.GetUserName("7", 1), names.GetUserName("7", 99));
    for (int i = 40; i < 400; ++i) EXPECT_EQ(names.GetUserName(std::to_string(i), i).size(), 10);
}

}  // namespace
}  // namespace minigame
