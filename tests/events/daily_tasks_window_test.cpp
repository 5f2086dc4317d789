/*
 * Plays the daily tasks pop-up through real taps and simulated time, then checks what the player
 * would see: rows, points, day tabs and the chest's message. The fixture builds one runtime from
 * the settings and hands it to the window in Open, which has to come before Rows because rows are
 * collected from the window's own nodes. Taps start animations, so a test lets time pass before it
 * reads positions or view models again.
 */
#include <chrono>

#include "economy/shop/daily_tasks_pinata_message.h"
#include "events/daily_tasks/daily_tasks_pop_up.h"
#include "events/rewards_screen.h"

namespace events {
namespace {

class DailyTasksWindow : public RewardsScreen {
  protected:
    DailyTasksWindow() : tasks(std::make_shared<DailyTasksRuntime>("event", IsAvailable)) {
        tasks->Initialize(*config::GetConfig<DailyTasksConfig>());
        window = &popUps->GetPopUp<DailyTasksPopUp>();
    }
    // Tasks tied to particular events and tasks that take delivery books are kept out. The context
    // is ignored, so the choice depends on the task's type alone.
    static bool IsAvailable(const DailyTaskDefinition& task, const DailyTaskAvailabilityContext&) {
        const auto& kind = DailyTaskKind::Of(task.Type);
        return kind.Events.empty() && kind.Takes != DailyTaskKind::Stock::DeliveryBooks;
    }
    void Open() {
        // The callback counts pulses, which is how the tests tell an accepted tap from an ignored
        // one.
        window->Show(tasks, [this] { ++pulses; });
        Pass(0.8f);
    }
    // Leaves out inactive rows and sorts by falling height, so Rows()[0] is the top row on the
    // screen and back() the lowest. The order is that of the moment, so it has to be asked for
    // again after a claim.
    std::vector<DailyTaskView*> Rows() {
        std::vector<DailyTaskView*> rows, active;
        window->GetNode().CollectInChildren(rows);
        for (auto* row : rows)
            if (row->GetNode().IsActive()) active.push_back(row);
        std::ranges::sort(active, std::greater(), [](auto* row) { return row->GetNode().WorldPosition().y; });
        return active;
    }
    static bool HasLock(const engine::Node& tab) {
        std::vector<engine::Picture*> pictures;
        tab.CollectInChildren(pictures);
        // A hidden lock picture doesn't count, since a tab may keep one that is switched off.
        return std::ranges::any_of(pictures, [](const auto* picture) {
            return picture->GetNode().IsActive() && picture->GetSprite() == engine::Sprites::Get("lock");
        });
    }
    int Points() { return tasks->GetCycleProgressViewModel().CurrentPoints; }

    std::shared_ptr<DailyTasksRuntime> tasks;
    DailyTasksPopUp* window;
    int pulses = 0;
};

TEST_F(DailyTasksWindow, AClaimedTaskFoldsAwayAndItsRewardsFly) {
    tasks->SetAllDebugTasksProgress(60);
    tasks->CompleteOneDebugTask();
    // Claims are tried on the whole first day whatever state a task is in; the results don't
    // matter here.
    for (const auto& task : tasks->GetViewModels(0)) tasks->TryClaim(task.TaskId);
    for (int i = 0; i < 13; ++i) tasks->CompleteOneDebugTask();
    Open();
    Show("daily_tasks");

    std::vector<DailyTaskView*> rows = Rows();
    ASSERT_EQ(rows.size(), 4u);
    ASSERT_TRUE(rows[0]->ViewModel().CanClaim());
    // Read before the taps, because the row moves and the points grow once the claim goes through.
    const int id = rows[0]->ViewModel().TaskId, points = Points();
    const float second = rows[1]->GetNode().WorldPosition().y;
    // An impatient finger.
    Tap(rows[0]->ClaimTarget());
    // The second tap comes with no time in between and must not count as another claim, so pulses
    // stays at 1.
    Tap(rows[0]->GetNode());
    EXPECT_EQ(pulses, 1);
    // Short enough to catch the list in motion: the second row has to be above its old place
    // already.
    Pass(0.12f);
    Show("daily_tasks_claim");
    EXPECT_GT(rows[1]->GetNode().WorldPosition().y, second) << "the list closes up";
    Pass(3);
    Show("daily_tasks_claimed");
    // Found by its id rather than by its row: the claimed task now stands at the bottom.
    EXPECT_EQ(Rows().back()->ViewModel().TaskId, id);
    EXPECT_GT(Points(), points);
    EXPECT_TRUE(Find(window->GetNode(), std::to_string(Points())));
}

TEST_F(DailyTasksWindow, AQuickFingerCollectsOneTaskAfterAnother) {
    tasks->SetAllDebugTasksProgress(100);
    Open();
    Tap(*Find(window->GetNode(), "Mon"));
    Pass(1);
    // The place is worked out once and kept in screen coordinates. Three claims from the same spot
    // succeed only if the next row has slid under the finger in time.
    const engine::Vec2 place = engine::View::WorldToScreen(Rows()[0]->ClaimTarget().WorldRect().Center());
    for (int taps = 0; taps < 3; ++taps) {
        // Pressed and released by hand to set the pace: 0.05 s down and 0.3 s up, so a tap each
        // 0.35 s.
        engine::Input::PointerDown(0, place);
        Pass(0.05f);
        engine::Input::PointerUp(0);
        Pass(0.3f);
    }
    Pass(2);
    EXPECT_EQ(std::ranges::count_if(Rows(), [](auto* row) { return row->ViewModel().IsClaimed; }), 3);
}

TEST_F(DailyTasksWindow, ItsBarTellsWhatThePointsWin) {
    tasks->SetAllDebugTasksProgress(100);
    Open();
    // Taken before the claims, so the marks are compared with the points needed at the start.
    const auto cycle = tasks->GetCycleProgressViewModel();
    ASSERT_FALSE(cycle.Rewards.empty());
    for (const auto& reward : cycle.Rewards) {
        EXPECT_TRUE(Find(window->GetNode(), economy::Rewards().GetAmountText(reward.Payout)));
        EXPECT_TRUE(Find(window->GetNode(), "<sprite=star>" + std::to_string(reward.RequiredPoints)));
    }
    for (const char* day : {"Mon", "Tue", "Wed"}) {
        Tap(*Find(window->GetNode(), day));
        // Four claims on each of three days make twelve. The 2.5 s let a claimed row leave the
        // top, so Rows()[0] is the next task.
        for (int i = 0; i < 4; ++i) {
            Tap(Rows()[0]->ClaimTarget());
            Pass(2.5f);
        }
    }
    Show("daily_tasks_marks");
    EXPECT_GE(Points(), cycle.Rewards[0].RequiredPoints);
}

TEST_F(DailyTasksWindow, EachDayHasItsTab) {
    Open();
    ASSERT_TRUE(Find(window->GetNode(), "Thu"));
    Tap(*Find(window->GetNode(), "Mon"));
    EXPECT_EQ(Rows()[0]->ViewModel().DayIndex, 0);
    EXPECT_EQ(pulses, 1);
    // Choosing the day that is already shown must not pulse again.
    Tap(*Find(window->GetNode(), "Mon"));
    EXPECT_EQ(pulses, 1);
    engine::Node& sunday = *window->GetNode().GetInChildren<DailyTasksDayTabsView>()->GetNode().Find("Sun");
    EXPECT_TRUE(HasLock(sunday));
    Tap(sunday);
    Pass(0.5f);
    Show("daily_tasks_locked");
    EXPECT_TRUE(HasLock(sunday)) << "choosing a day doesn't open it";
    EXPECT_FALSE(Rows()[0]->ViewModel().IsDayUnlocked);

    // Close the window during an animation, and open it in another week.
    window->HidePopUp();
    Pass(1);
    // 11 March 2025 is a Tuesday, and days count from Monday as 0, hence index 1. The clock moves
    // first, then the cycle is renewed, and then the window opens on it.
    StartAt({2025, 3, 11});
    tasks->EnsureCurrentCycle();
    Open();
    EXPECT_EQ(Rows()[0]->ViewModel().DayIndex, 1);
}

TEST_F(DailyTasksWindow, TheFingerShowsTheFirstClaims) {
    tasks->SetAllDebugTasksProgress(100);
    Open();
    DailyTasksRepository repository;
    for (int claims = 0; claims < 8; ++claims) {
        if (claims % 4 == 3)
            Tap(*window->GetNode().GetInChildren<DailyTasksDayTabsView>()->GetNode().Find("Mon"));
        Pass(0.6f);
        // Holds before the first five claims (0 to 4) and no longer before the sixth.
        EXPECT_EQ(repository.CanShowRewardTutor(), claims < 5);
        if (claims == 0) Show("daily_tasks_finger");
        Tap(Rows()[0]->ClaimTarget());
    }
}

TEST_F(DailyTasksWindow, OpensAtOnceAndTellsWhatTheChestHolds) {
    Open();
    window->HidePopUp();
    Pass(1);
    // The window has been opened and closed once by now, so this times a repeated opening. The
    // result is recorded in the test report and held against no limit.
    const auto start = std::chrono::steady_clock::now();
    window->Show(tasks, [] {});
    const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
    RecordProperty("ms", std::to_string(took.count()));
    Pass(0.8f);
    Tap(*window->GetNode().GetInChildren<DailyTasksCycleProgressView>()->GetNode().Find(
        "MainReward/Content"));
    Pass(0.4f);
    Show("daily_tasks_chest");
    const auto& message = *window->GetNode().GetInChildren<economy::DailyTasksPinataMessage>();
    EXPECT_TRUE(message.IsOpen());
    Tap(*Find(window->GetNode(), "Mon"));
    EXPECT_FALSE(message.IsOpen()) << "a touch anywhere closes it, ...";
    // Monday's tab was under the finger, yet the day is not 0: the tap that closes the message is
    // swallowed.
    EXPECT_NE(Rows()[0]->ViewModel().DayIndex, 0) << "... and does nothing else";
}

}  // namespace
}  // namespace events
