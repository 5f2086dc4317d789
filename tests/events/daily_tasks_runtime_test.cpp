/*
 * Plays the daily tasks runtime against working economy services and a clock that the tests set,
 * then checks progress, saves and payouts. Player actions enter through the shared actions hub,
 * the runtime counts them for its tasks, and a claim comes out as gems in the purchase service and
 * as text in the preferences. Runtimes started one after another share those preferences, so a
 * second start goes on from what the first one left. Time moves in two ways: a jump of the clock,
 * which a running runtime notices at its next call, or passing time with frames, in which it moves
 * on by itself.
 */
#include <nlohmann/json.hpp>
#include <set>

#include "economy/world.h"
#include "events/daily_tasks/daily_tasks_runtime.h"
#include "frame/app_events.h"
#include "frame/global_actions_service.h"
#include "platform/local_ads.h"
#include "platform/local_store.h"
#include "services/ads/ad_service.h"

namespace events {
namespace {

using enum DailyTaskType;
using frame::Service;

/// Each day two tasks of 10 points, and a third from Friday on. Task 12 is the second of Monday.
std::shared_ptr<DailyTasksConfig> Settings(int configurationId = 1) {
    // The week holds 7 * 2 + 3 = 17 tasks, so 170 points in all. Many tests below count on these
    // sums, and a change here must be carried into them.
    DailyTasksConfig config{
        .Configurations = {
            {.Id = configurationId, .EventStartPayout = {{}, 7}, .Difficulties = {{.Id = 1}, {.Id = 2}}}}};
    for (auto& difficulty : config.Configurations[0].Difficulties) {
        difficulty.ChestId = "chest_1";
        // The bar has one mark, at 50 percent, which pays 100 gems, and a main prize of 1000. Half
        // of 170 is 85 points, so the ninth claim passes the mark. The amounts differ from the
        // single gem of a task, which lets tests tell the payouts apart by amount.
        difficulty.CycleProgress = {{{50, {{}, 100}}}, {{}, 1000}};
        for (int day = 1; day <= 7; ++day) {
            auto& tasks = difficulty.Days.emplace_back().Tasks;
            // The id is the day times ten plus the place in the day: 11 is Monday's visit, 42 is
            // Thursday's merging. The tests name tasks by these numbers.
            tasks.push_back({day * 10 + 1, LogInDays, 1, 10, {{}, 1}});
            tasks.push_back({day * 10 + 2, MergeCore, 3, 10, {{}, 1}});
            // No test here spends gems with these settings, so the third tasks of Friday, Saturday
            // and Sunday stay unfinished unless the debug call fills them.
            if (day > 4) tasks.push_back({day * 10 + 3, SpendGems, 100, 10, {{}, 1}});
        }
    }
    return std::make_shared<DailyTasksConfig>(std::move(config));
}

// Holds the services that a runtime needs, for as long as one test runs. The runtimes themselves
// are made by the tests, so that they can be dropped and started again over the same services and
// preferences.
class DailyTasks : public economy::EconomyTest {
  protected:
    // The order matters: the purchase service is built with references to the currencies and the
    // energy, so both must be registered before it.
    DailyTasks() {
        auto& all = frame::AllServices::Container();
        hub = &all.RegisterSingle<frame::IGlobalActionsService>(
            std::make_unique<frame::GlobalActionsService>());
        auto& currencies = all.RegisterSingle<economy::IMultiCurrencyStorage>(
            std::make_unique<economy::MultiCurrencyStorage>(analytics));
        auto& energy = all.RegisterSingle<economy::IEnergyService>(
            std::make_unique<economy::EnergyService>(analytics, [](const std::string&) {}));
        energy.Initialize(
            {{{.SaveKey = "base"}, {.EnergyType = economy::EnergyType::Blue, .SaveKey = "blue"}}});
        iap = &all.RegisterSingle<economy::IIAPService>(std::make_unique<economy::IAPService>(
            currencies, energy, analytics, std::make_unique<platform::LocalStore>()));
        all.RegisterSingle<services::IAdService>(
            std::make_unique<services::AdService>(analytics, std::make_unique<platform::LocalAds>()));
        // The middle of a week leaves days on both sides: Monday and Tuesday are over, and
        // Thursday to Sunday are yet to open.
        StartAt({2025, 3, 5, 12});  // a Wednesday
    }

    // Lets every task be dealt, so the tests know which tasks a week holds.
    static bool IsAvailable(const DailyTaskDefinition&, const DailyTaskAvailabilityContext&) { return true; }
    // Stands for one launch of the game: it builds a runtime and gives it the settings. Depending
    // on the saved state and the clock, this restores a week, deals a new one or pays what an old
    // one still owes.
    std::unique_ptr<DailyTasksRuntime> Start(std::shared_ptr<DailyTasksConfig> config = Settings(),
                                             const std::string& event = "event") {
        auto tasks = std::make_unique<DailyTasksRuntime>(event, IsAvailable);
        tasks->Initialize(*config);
        return tasks;
    }
    int Gems() { return iap->GetAmount(economy::IAPPayoutType::hard_curr); }
    // Reads what is saved at this moment and not what a runtime holds in memory. Merges reach the
    // save later than they are counted, so a test has to pause, let frames run or destroy the
    // runtime before it looks for them here.
    static nlohmann::json Stored() {
        return nlohmann::json::parse(engine::Preferences::GetString(DailyTasksRepository::SaveKey, ""));
    }
    void Merge(int times) {
        for (int i = 0; i < times; ++i) hub->MergeCore();
    }

    // Both pointers are borrowed: the container of services owns the objects.
    frame::GlobalActionsService* hub;
    economy::IAPService* iap;
};

TEST_F(DailyTasks, AreFinishedByPlayingAndPayOnce) {
    auto tasks = Start();
    std::vector<std::string> heard;
    auto completed = tasks->TaskCompleted.Subscribe([&](const auto& task) { heard.push_back(task.Title); });
    EXPECT_EQ(tasks->GetCurrentDayIndex(), 2);
    // The single visit counts for each day that is already open, which makes 11, 21 and 31 ready
    // to claim.
    EXPECT_EQ(tasks->GetClaimableRewardsCount(), 3) << "today's visit";

    // Five merges pass the target of 3 for tasks 12, 22 and 32, so three titles are heard. One
    // merge counts for all merge tasks at once.
    Merge(5);
    EXPECT_EQ(heard.size(), 3u) << "later days count too, but in silence";
    EXPECT_EQ(tasks->GetViewModel(42)->Progress, 2) << "two of Thursday's four days are left";
    // Thursday hasn't come yet, so its task can't be claimed, whatever its progress.
    EXPECT_FALSE(tasks->TryClaim(42));

    // Taken before the claim, so that the difference is what this one claim paid. Its 10 points
    // are far below the mark at 85, and one gem is all that may come in.
    const int gems = Gems();
    auto paid = iap->ONPurchaseComplete.Subscribe([&](const economy::Payouts&) {
        // The claim is stored before anything else happens.
        EXPECT_TRUE(Stored()["Days"][0]["Tasks"][1]["IsClaimed"]);
    });
    EXPECT_TRUE(tasks->TryClaim(12));
    EXPECT_FALSE(tasks->TryClaim(12));
    EXPECT_EQ(Gems(), gems + 1);
    EXPECT_EQ(tasks->GetCycleProgressViewModel().CurrentPoints, 10);
}

/// With the shipped tasks, but for those of events.
TEST_F(DailyTasks, AWeekThatIsBegunOnItsSundayCanBeWonThatDay) {
    const config::ShippedDefaults shipped(engine::GameLoop::ContentFolder() / "config/settings");
    auto config = frame::FromJson<DailyTasksConfig>(shipped.Value(DailyTasksConfig::ConfigKey));
    // The main prize is replaced by a fixed one, so the result doesn't depend on the amount in the
    // shipped settings.
    config.Configurations[0].Difficulties[0].CycleProgress.MainPayout = {{}, 1};
    // Leaves out the kinds that need an event or take delivery books, because nothing below plays
    // those.
    auto isForEveryDay = [](const DailyTaskDefinition& task, const auto&) {
        const auto& kind = DailyTaskKind::Of(task.Type);
        return kind.Events.empty() && kind.Takes != DailyTaskKind::Stock::DeliveryBooks;
    };
    auto& energy = Service<economy::IEnergyService>();
    auto& gems = Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    gems.AddCurrency(100);
    // Twenty different weeks are tried, each begun at noon on its Sunday.
    for (int week = 0; week < 20; ++week) {
        StartAt(TimeSave{2025, 3, 9, 12}.AddDays(7 * week));
        DailyTasksRuntime tasks("event", isForEveryDay);
        tasks.Initialize(config);

        // A book of 14 stickers.
        energy.Add(economy::EnergyType::Base, 14 * 8);
        energy.Minus(economy::EnergyType::Base, 14 * 8);
        Merge(14 * 7);
        for (int i = 0; i < 14; ++i) hub->CollectCoreSticker();
        hub->CompleteClassicStickerBook();
        hub->UnlockBubble();
        Service<services::IAdService>().RewardedVideoCompleted.Raise();
        gems.TryTakeCurrency(10);

        // The main prize comes with whichever claim fills the bar, so it is looked for in the
        // rewards of every claim and remembered.
        bool isMainPrizeWon = false;
        for (int day = 0; day < 7; ++day)
            for (const auto& task : tasks.GetViewModels(day)) {
                const auto claim = tasks.TryClaim(task.TaskId);
                EXPECT_TRUE(claim) << task.Title;
                isMainPrizeWon |= claim && std::ranges::any_of(claim->ProgressRewards,
                                                               &DailyTasksClaimedProgressReward::IsMain);
            }
        EXPECT_TRUE(isMainPrizeWon);
    }
}

TEST_F(DailyTasks, PayWhatTheBarReaches) {
    auto tasks = Start();
    // On Sunday all seven days are open, which makes every one of the 17 tasks claimable.
    StartAt({2025, 3, 9, 12});
    // A progress of 100 reaches the targets of all these tasks, the largest being the 100 gems to
    // spend.
    tasks->SetAllDebugTasksProgress(100);
    const int gems = Gems();
    int claims = 0, rewards = 0;
    for (int day = 0; day < 7; ++day)
        for (const auto& task : tasks->GetViewModels(day)) {
            auto result = tasks->TryClaim(task.TaskId);
            ASSERT_TRUE(result);
            ++claims, rewards += int(result->ProgressRewards.size());
        }
    // The two rewards are the mark at 50 percent and the main prize. Together with 17 gems for the
    // claims, the sum below is 17 + 100 + 1000.
    EXPECT_EQ(rewards, 2);
    EXPECT_EQ(Gems(), gems + claims + 100 + 1000);
    EXPECT_EQ(tasks->GetCycleProgressViewModel().NormalizedProgress, 1);
}

TEST_F(DailyTasks, MoveOnWithTheClock) {
    auto tasks = Start();
    int logins = 0, days = 0, weeks = 0;
    auto login = hub->LoggedIn.Subscribe([&] { ++logins; });
    auto day = tasks->DaysChanged.Subscribe([&] { ++days; });
    auto week = tasks->CycleChanged.Subscribe([&] { ++weeks; });
    // Passing time only moves the clock. The frames after it give the runtime the chance to notice
    // the new day and raise its signals.
    auto passDay = [&] {
        Pass(86400);
        Frames(20);
    };
    passDay();
    EXPECT_EQ(std::tuple(logins, days, weeks), std::tuple(1, 1, 0));
    for (int i = 0; i < 4; ++i) passDay();
    // Four more days lead from Thursday to Monday. Thursday to Sunday each raise DaysChanged,
    // while Monday raises CycleChanged instead, hence 4 and 1. The visits count on all five days.
    EXPECT_EQ(std::tuple(logins, days, weeks), std::tuple(5, 4, 1));
    EXPECT_EQ(tasks->GetCurrentDayIndex(), 0);

    // After Clear the runtime must stay deaf: neither the next day nor three merges may change it,
    // and a claim must fail.
    tasks->Clear();
    passDay();
    Merge(3);
    EXPECT_EQ(days, 4);
    EXPECT_EQ(tasks->GetViewModel(12)->Progress, 0);
    EXPECT_FALSE(tasks->TryClaim(11)) << "a window that is still open must not overwrite what came after";
}

/// A listener may open the window, which begins the new week while signals about the old one are still being
/// raised.
TEST_F(DailyTasks, MayBeginAWeekInsideTheirOwnCallback) {
    auto tasks = Start();
    // The clock jumps to the next Monday without a frame, so the runtime still holds the old week
    // when the merge arrives.
    StartAt({2025, 3, 10, 12});
    std::vector<std::string> heard;
    auto changed = tasks->Changed.Subscribe([&] { tasks->EnsureCurrentCycle(); });
    auto task = tasks->TaskChanged.Subscribe([&](int id) {
        if (tasks->GetViewModel(id)->Type == MergeCore) heard.push_back("task");
    });
    auto week = tasks->TasksChanged.Subscribe([&] { heard.push_back("week"); });
    Merge(1);
    // The merge belongs to the old week. Once the listener has begun the new one, no signal about
    // an old merge task may follow, because its id now names a new task with no progress.
    EXPECT_EQ(heard, std::vector<std::string>{"week"});
    EXPECT_EQ(tasks->GetViewModel(12)->Progress, 0);
    Merge(1);
    EXPECT_EQ(tasks->GetViewModel(12)->Progress, 1) << "each task listens once";
}

TEST_F(DailyTasks, SurviveRestartsAndLoseLittleWhenKilled) {
    auto tasks = Start();
    Merge(1);
    // Pausing saves at once. Without it the merge would still wait for the save that comes with
    // time and frames.
    frame::AppEvents::OnPause().Raise();
    EXPECT_EQ(Stored()["Days"][0]["Tasks"][1]["Progress"], 1);
    Merge(1);
    Pass(1.5);
    Frames(20);
    // The second merge was saved after 1.5 seconds and some frames. This third one is not saved
    // yet when the text is copied, so it is the one that a sudden end costs.
    Merge(1);
    const std::string killed = engine::Preferences::GetString(DailyTasksRepository::SaveKey, "");
    tasks.reset();
    // Destroying the runtime may write the third merge. Putting the copied text back restores the
    // state in which a killed game would leave the preferences.
    engine::Preferences::SetString(DailyTasksRepository::SaveKey, killed);

    int logins = 0;
    auto login = hub->LoggedIn.Subscribe([&] { ++logins; });
    tasks = Start();
    EXPECT_EQ(tasks->GetViewModel(12)->Progress, 2);
    // The restart falls on the same day, so it isn't a new visit. The listener is attached before
    // the start, as a visit would be reported during it.
    EXPECT_EQ(logins, 0);
    // The first call gives true and marks the payout as granted. The mark is saved, so the same
    // call after a restart gives false.
    EXPECT_TRUE(tasks->TryMarkStartPayoutGranted());
    tasks = Start();
    EXPECT_FALSE(tasks->TryMarkStartPayoutGranted());
    tasks.reset();
    EXPECT_EQ(Start(Settings(), "another")->GetViewModel(12)->Progress, 0);
    EXPECT_EQ(Stored()["EventId"], "another");
    EXPECT_EQ(Stored()["CycleStartedAt"]["Day"], 3) << "times are objects";
    EXPECT_EQ(Start()->GetViewModel(12)->Progress, 2) << "the plan named another event for a while";
}

TEST_F(DailyTasks, BeginAnewWhenTheirSaveCannotBeRead) {
    // Four kinds of damage: text that breaks off, a list where an object belongs, a number in
    // place of the days, and a month that doesn't exist. Each must lead to a fresh week and not to
    // a failed start.
    for (const char* text :
         {"{", "[1, 2]", R"({"EventId": "event", "Days": 5})",
          R"({"EventId": "event", "CycleStartedAt": {"Year": 2025, "Month": 13, "Day": 1}})"}) {
        engine::Preferences::SetString(DailyTasksRepository::SaveKey, text);
        EXPECT_EQ(Start()->GetViewModels(0).size(), 2u) << text;
        EXPECT_EQ(Stored()["EventId"], "event");
    }
    Errors();
}

TEST_F(DailyTasks, OneThatCannotBeReadCostsNoOther) {
    auto tasks = Start();
    Merge(1);
    // Destroying the runtime saves the merge, which no frame has saved yet. The progress of 1
    // checked after each restart comes from this text.
    tasks.reset();
    const nlohmann::json whole = Stored();
    auto restartWith = [&](const nlohmann::json& damaged) {
        engine::Preferences::SetString(DailyTasksRepository::SaveKey, damaged.dump());
        tasks.reset();
        tasks = Start();
        EXPECT_EQ(tasks->GetViewModel(12)->Progress, 1);
        // The fourth day is dealt again when it was lost.
        for (int day : {1, 2, 4, 5, 6})
            EXPECT_EQ(Stored()["Days"][day]["Tasks"], whole["Days"][day]["Tasks"]);
        const std::string aside = engine::Preferences::GetString("daily_tasks_save_data_unreadable", "");
        EXPECT_NE(aside.find(damaged.dump()), std::string::npos);
    };
    nlohmann::json damaged = whole;
    // Only the first task of Monday is broken here, so the second one, task 12, must keep its
    // progress.
    damaged["Days"][0]["Tasks"][0]["TaskId"] = "x";
    restartWith(damaged);
    damaged = whole;
    damaged["Days"][3] = "x";
    restartWith(damaged);
    Errors();
}

/// The shipped ones take their place.
TEST_F(DailyTasks, SettingsThatCannotBePlayedAreNotRead) {
    // Sends changed settings through JSON and back and tells whether they were accepted. The call
    // with no change comes first, to prove that the other answers come from the change.
    auto isRead = [](auto breakIt) {
        auto config = Settings();
        breakIt(*config);
        std::string fault;
        return frame::TryFromJson<DailyTasksConfig>(frame::ToJson(*config), &fault).has_value();
    };
    EXPECT_TRUE(isRead([](auto&) {}));
    EXPECT_FALSE(isRead([](auto& c) { c.Configurations.clear(); }));
    EXPECT_FALSE(isRead([](auto& c) { c.Configurations[0].Difficulties.clear(); }));
    EXPECT_FALSE(isRead([](auto& c) { c.Configurations[0].Difficulties[1].Days.pop_back(); }));
    // Id 12 already belongs to Monday, so Thursday's task would share it. Claims and saved
    // progress find a task by its id alone.
    EXPECT_FALSE(isRead([](auto& c) { c.Configurations[0].Difficulties[1].Days[3].Tasks[0].Id = 12; }));
}

TEST_F(DailyTasks, LeaveOutWhatSettingsGetWrong) {
    // Saves a week under good settings first. The next runtime therefore meets the unknown types
    // in a restored week, and later in one that it deals itself.
    Start();
    auto newer = Settings();
    for (auto& task : newer->Configurations[0].Difficulties[0].Days[0].Tasks) task.Type = DailyTaskType(99);
    newer->Configurations[0].Difficulties[0].Days[1].Tasks[0].Type = DailyTaskType(14);
    auto tasks = Start(newer);
    EXPECT_TRUE(tasks->GetViewModels(0).empty());
    EXPECT_EQ(tasks->GetViewModels(1).size(), 1u);
    EXPECT_EQ(tasks->GetViewModels(2).size(), 2u);
    StartAt({2025, 3, 10, 12});
    EXPECT_TRUE(tasks->EnsureCurrentCycle());
    EXPECT_EQ(tasks->GetViewModels(2).size(), 2u);
    tasks.reset();

    // Finishes everything under the good settings, so that kept progress and a freshly dealt day
    // can be told apart.
    Start()->SetAllDebugTasksProgress(100);
    auto renumbered = Settings();
    // Tasks 41 and 42 become 141 and 142. The saved ids no longer exist in the settings, which
    // leaves Thursday empty.
    for (auto& task : renumbered->Configurations[0].Difficulties[0].Days[3].Tasks) task.Id += 100;
    tasks = Start(renumbered);
    EXPECT_EQ(tasks->GetViewModels(3).size(), 2u) << "an emptied day is dealt again";
    EXPECT_EQ(tasks->GetViewModel(142)->Progress, 0);
    EXPECT_EQ(tasks->GetViewModel(12)->Progress, 3) << "the other days stay";
}

TEST_F(DailyTasks, BeginAnewAfterAClockThatWasFarAhead) {
    StartAt({2026, 3, 5, 12});
    Start();
    StartAt({2025, 3, 5, 12});
    auto tasks = Start();
    // The save points to a week a year ahead. The runtime must follow the clock as it is now and
    // deal the week that ends on Monday, 10 March.
    EXPECT_EQ(tasks->GetCycleEndTime(), TimeSave(2025, 3, 10));
    EXPECT_EQ(tasks->GetCurrentDayIndex(), 2);
}

TEST_F(DailyTasks, AVisitWithAWrongClockCostsNothing) {
    StartAt({2025, 3, 8, 12});
    const int gems = Gems();
    auto tasks = Start();
    tasks->SetAllDebugTasksProgress(100);
    // Nine claims give 90 points, past the mark at 85, so the 100 gems are paid here. Eight
    // finished tasks and the main prize are still open.
    for (const int task : {11, 12, 21, 22, 31, 32, 41, 42, 51}) ASSERT_TRUE(tasks->TryClaim(task));
    int points = tasks->GetCycleProgressViewModel().CurrentPoints;
    tasks.reset();
    // The shifts stay in the week, go to later and earlier weeks, and jump more than a year both
    // ways. After each one the clock returns to the same Saturday and the week must be as it was
    // left.
    for (const int days : {1, 3, 14, -1, -6, -14, 400, -400}) {
        StartAt(TimeSave{2025, 3, 8, 12}.AddDays(days));
        // In another week this is a task of its own and may pay its single gem, which is the small
        // change in the last check.
        Start()->TryClaim(11);
        StartAt({2025, 3, 8, 13});
        tasks = Start();
        EXPECT_EQ(tasks->GetCycleEndTime(), TimeSave(2025, 3, 10)) << days;
        // A clock that shows a later week has paid what was finished in this one.
        if (days == 3) points = tasks->GetCycleProgressViewModel().MaxPoints;
        EXPECT_EQ(tasks->GetCycleProgressViewModel().CurrentPoints, points) << days;
        EXPECT_FALSE(tasks->TryClaim(11)) << days;
        tasks.reset();
    }
    StartAt({2025, 3, 9, 12});
    tasks = Start();
    for (int day = 0; day < 7; ++day)
        for (const auto& task : tasks->GetViewModels(day)) EXPECT_FALSE(tasks->TryClaim(task.TaskId));
    // The prizes make 1100 gems. The single gems of the claims stay below 100, so dividing by 100
    // drops them and leaves 11.
    EXPECT_EQ((Gems() - gems) / 100, 11) << "both prizes once, beside small change";
}

TEST_F(DailyTasks, PayOnceWhatNobodyTookBeforeTheWeekWasOver) {
    enum { PlaysOn, TapsAtThatMoment, IsAway };
    TimeSave monday{2025, 3, 10};
    for (const auto player : {PlaysOn, TapsAtThatMoment, IsAway}) {
        // One minute before midnight on Sunday, all days are open and the week is about to end.
        StartAt(monday.AddSeconds(-60));
        auto tasks = Start();
        Merge(3);
        ASSERT_TRUE(tasks->TryClaim(11));
        const int gems = Gems();
        if (player == PlaysOn) {
            Pass(90);
            Frames(20);
        } else if (player == TapsAtThatMoment) {
            // No frame runs after the jump, so the claim itself has to notice that the week is
            // over. It pays the old week and refuses the tap, as task 12 now means the one of the
            // new week.
            StartAt(monday.AddSeconds(1));
            EXPECT_FALSE(tasks->TryClaim(12));
        } else {
            tasks.reset();
            StartAt(monday.AddDays(9));
            tasks = Start();
        }
        EXPECT_GT(tasks->GetCycleEndTime(), monday);
        // Those who gathered 140 points of 170 have reached the mark, but not the main prize.
        EXPECT_EQ(Gems(), gems + 13 + 100) << player;
        tasks.reset();
        StartAt(monday.AddSeconds(-30));
        tasks = Start();
        EXPECT_EQ(tasks->GetClaimableRewardsCount(), 0) << "the clock goes back";
        EXPECT_EQ(Gems(), gems + 13 + 100) << player;
        // Four weeks further on, the next player starts in a week that the one before never
        // touched.
        monday = monday.AddDays(28);
    }
}

TEST_F(DailyTasks, PayWhatWasFinishedThoughTheSettingsHaveItNoMore) {
    auto newWeek = Settings();
    for (auto& difficulty : newWeek->Configurations[0].Difficulties)
        for (auto& day : difficulty.Days)
            for (auto& task : day.Tasks) task.Id += 100, task.Reward.Amount = 5;
    const TimeSave monday{2025, 3, 10};
    StartAt(monday.AddSeconds(-60));
    auto tasks = Start();
    Merge(3);
    ASSERT_TRUE(tasks->TryClaim(11));
    const int gems = Gems();
    tasks.reset();
    // The first round pays the old week with its own rewards, 13 times one gem and not 5. The
    // second starts a day later and must add nothing.
    for (const int day : {0, 1}) {
        StartAt(monday.AddDays(day));
        tasks = Start(newWeek);
        EXPECT_EQ(tasks->GetViewModels(0).front().TaskId, 111);
        EXPECT_EQ(Gems(), gems + 13 + 100) << "the tasks, and the mark that they reach";
        tasks.reset();
    }
}

TEST_F(DailyTasks, WhoClaimsAllTasksGetsTheMainPrizeWhateverTheyAreWorth) {
    // The worth also picks the week, 35 or 140 days later, so both rounds begin fresh.
    for (const int worth : {20, 5}) {
        StartAt(TimeSave{2025, 3, 9, 12}.AddDays(worth * 7));
        auto tasks = Start();
        tasks->SetAllDebugTasksProgress(100);
        int mainPrizes = 0;
        auto paid = iap->ONPurchaseComplete.Subscribe([&](const economy::Payouts& payouts) {
            for (const auto& payout : payouts) mainPrizes += payout.Amount == 1000;
        });
        for (int day = 0; day < 7; ++day) {
            // The first three days give 6 * 10 = 60 points. Then the worth of a task changes:
            // eleven tasks of 5 would lead to 115 and eleven of 20 to 280, neither of them the 170
            // of the start. The prize must come exactly once in both cases.
            if (day == 3) {
                auto config = Settings();
                for (auto& dealt : config->Configurations[0].Difficulties[0].Days)
                    for (auto& task : dealt.Tasks) task.ProgressPoints = worth;
                tasks.reset();
                tasks = Start(config);
            }
            for (const auto& task : tasks->GetViewModels(day)) tasks->TryClaim(task.TaskId);
        }
        EXPECT_EQ(mainPrizes, 1) << worth;
    }
}

TEST_F(DailyTasks, ShowWhatNewSettingsBringWithinReach) {
    auto tasks = Start();
    ASSERT_TRUE(tasks->TryClaim(31));
    tasks.reset();
    auto generous = Settings();
    // Task 31 gave 10 of 170 points, about 6 percent. The mark moves from 50 to 1 percent and is
    // thus already reached when the runtime starts, with no claim to trigger it.
    generous->Configurations[0].Difficulties[0].CycleProgress.Rewards[0].ProgressPercentage = 1;
    const int gems = Gems();
    tasks = Start(generous);
    EXPECT_GT(Gems(), gems);
    EXPECT_TRUE(engine::Preferences::Has("iap_unseen_rewards")) << "the board has yet to show them";
}

/// Settings that change the marks of the bar at any moment: a player who does all tasks gets the main prize
/// once, and no mark pays a second time.
TEST_F(DailyTasks, PayEachMarkOnceHoweverManyThereAre) {
    for (uint64_t seed = 0; seed < 60; ++seed) {
        engine::Random random(seed);
        StartAt(TimeSave{2025, 3, 9, 12}.AddDays(int(seed) * 7));
        int mainPrizes = 0;
        std::vector<int> marks;
        auto paid = iap->ONPurchaseComplete.Subscribe([&](const economy::Payouts& payouts) {
            for (const auto& payout : payouts) {
                mainPrizes += payout.Amount == 1000;
                // Sorts payouts by amount: 1 is a task, 1000 the main prize, and what lies between
                // is a mark. The lowest mark, 100 / 7, pays 14, so none is mistaken for a task.
                if (payout.Amount > 1 && payout.Amount < 1000) marks.push_back(payout.Amount);
            }
        });
        for (int task = 0; task < 17;) {
            auto config = Settings();
            auto& rewards = config->Configurations[0].Difficulties[0].CycleProgress.Rewards;
            rewards.clear();
            // The upper bound is not included, so there are 0 to 6 marks. Three of them, for
            // example, stand at 25, 50 and 75 percent.
            const int count = random.Range(0, 7);
            // Each pays as many gems as its percentage.
            for (int i = 1; i <= count; ++i)
                rewards.push_back({float(i * 100 / (count + 1)), {{}, i * 100 / (count + 1)}});
            auto tasks = Start(config);
            tasks->SetAllDebugTasksProgress(100);
            for (int left = random.Range(1, 6); left > 0 && task < 17; --left, ++task) {
                // Claims exactly one task, the first that can be claimed, and then stops both
                // loops. The number of claims between two changes of the settings is thus known.
                for (int day = 0, open = 1; day < 7 && open > 0; ++day)
                    for (const auto& model : tasks->GetViewModels(day))
                        if (open > 0 && tasks->TryClaim(model.TaskId)) --open;
            }
        }
        // One more start with the usual settings would bring out a main prize that is paid again.
        Start();
        EXPECT_EQ(mainPrizes, 1) << seed;
        // Finds a mark that isn't higher than the one paid before it. Finding none means that the
        // marks rise strictly, so none was paid twice.
        EXPECT_EQ(std::ranges::adjacent_find(marks, std::greater_equal{}), marks.end()) << seed;
    }
}

/// A year of an irregular player whose clock and settings change under him.
TEST_F(DailyTasks, LastThroughAnyYear) {
    auto changed = [](auto change) {
        auto config = Settings();
        for (auto& difficulty : config->Configurations[0].Difficulties)
            for (auto& day : difficulty.Days) change(day.Tasks);
        return config;
    };
    // The variants are the usual settings, the same under another configuration id, days without
    // their first task, and tasks with other ids.
    const auto settings = {Settings(), Settings(2), changed([](auto& tasks) { tasks.erase(tasks.begin()); }),
                           changed([](auto& tasks) {
                               for (auto& task : tasks) task.Id += 100;
                           })};
    // A fixed seed makes every run take the same year, so a failure can be repeated.
    engine::Random random(17);
    TimeSave now{2025, 3, 5, 12}, latest, week;
    std::set<std::pair<std::string, int>> claimed, marks;
    std::map<std::string, int> weeks;  // with the points that were reached
    int startPayouts = 0;
    for (int visit = 0; visit < 600; ++visit) {
        const int luck = random.Range(0, 100);
        double hours = random.Range(0, 30);
        // Of 100 equal chances, five bring an absence of one week to a month and three turn the
        // clock back by up to 19 days. The rest come within 29 hours.
        if (luck < 5) hours = random.Range(24 * 7, 24 * 30);
        if (luck > 96) hours = -random.Range(1, 24 * 20);
        now = now.AddSeconds(hours * 3600);
        // The clock doesn't go back further than weeks are kept.
        latest = !latest ? now : std::max(latest, now);
        now = std::max(now, latest.AddDays(-60));
        // Every tenth value of luck puts the visit exactly at midnight, where days and weeks
        // change.
        if (luck % 10 == 0) now = now.StartOfDay();
        StartAt(now);

        auto tasks = Start(*(settings.begin() + random.Range(0, int(settings.size()))));
        week = tasks->GetCycleEndTime().AddDays(-7);
        EXPECT_EQ(week, DailyTasksCycleSchedule::GetWeekStart(now));
        // Refers to the entry of this week, which may come from an earlier visit. Points must not
        // fall when a week is visited again, even with other settings.
        int& points = weeks[week.ToString()];
        startPayouts += tasks->TryMarkStartPayoutGranted();
        Merge(random.Range(0, 3));
        for (int day = 0; day < 7; ++day)
            for (const auto& task : tasks->GetViewModels(day)) {
                // Tries every task of every day, and most of the checks rest on the refusals being
                // right: each pair of week and id, or week and mark, may succeed once, and no day
                // before it has come.
                const auto claim = tasks->TryClaim(task.TaskId);
                if (!claim) continue;
                for (const auto& mark : claim->ProgressRewards)
                    EXPECT_TRUE(marks.emplace(week.ToString(), mark.RewardIndex).second) << "paid twice";
                EXPECT_LE(day, tasks->GetCurrentDayIndex());
                EXPECT_TRUE(claimed.emplace(week.ToString(), task.TaskId).second) << "paid twice";
            }
        const int current = tasks->GetCycleProgressViewModel().CurrentPoints;
        EXPECT_GE(current, points);
        points = current;
    }
    EXPECT_GT(weeks.size(), 40u);
    // Each week grants its start payout once, including weeks to which the clock returned.
    EXPECT_EQ(startPayouts, int(weeks.size()));
}

}  // namespace
}  // namespace events
