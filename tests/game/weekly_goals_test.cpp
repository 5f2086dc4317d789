/*
 * Plays the whole game on a shifted clock and checks that weekly events count what the player does
 * and survive the end of a week. Tests that need daily tasks call Offer first and Start
 * afterwards, because the served settings must be there when the game loads them. They then act
 * through taps, merges and raised events, and read the outcome from the event objects. A second
 * Start in the same test is the player coming back: it builds a new player over the same data
 * folder, so saved progress remains while event pointers must be fetched again through Running.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "board/deliveries/delivery_repository.h"
#include "board/drops/bubble.h"
#include "board/drops/collectables.h"
#include "board/drops/custom_emitter.h"
#include "book/hint_button.h"
#include "content/catalogue/level_configs_container.h"
#include "core/pop_ups/open_bubble_pop_up.h"
#include "core/tutorials/battle_pass_tutor.h"
#include "core/tutorials/tutor_constants.h"
#include "economy/currency/energy_service.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/shop_view.h"
#include "events/daily_tasks/daily_tasks_event.h"
#include "events/daily_tasks/daily_tasks_pop_up.h"
#include "events/event_board/event_board_scene.h"
#include "events/event_board/event_board_tutor.h"
#include "events/flowers/flowers_event.h"
#include "events/progress_road/progress_road_event.h"
#include "events/progress_road/progress_road_view.h"
#include "events/race/race_event.h"
#include "frame/constants.h"
#include "frame/global_actions_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "game/paster.h"
#include "live/battle_pass_view.h"
#include "live/events_system.h"
#include "live/icon_slots.h"
#include "minigame/fruit_entry_point.h"
#include "minigame/fruit_event.h"
#include "platform/local_ads.h"
#include "profile/player_info_provider.h"
#include "support/served_settings.h"
#include "ui/turns.h"

using namespace events;
using frame::TimeSave;

namespace {

/// An experienced player who comes back on a day of the test's choice.
class WeeklyGoals : public testing::Test {
  protected:
    // Stars and clock are set before the player starts, so the game already sees them while it
    // loads. The shift is the distance from the device clock to the wanted date, which lets a test
    // call this again with a later or an earlier day.
    void Start(const TimeSave& day) {
        player.reset();
        player.emplace(data);
        engine::Time::ShiftDeviceClock(int64_t(day.Date()) - engine::Time::DeviceClock());
        // Enough for the daily tasks to be available; DailyTasksWaitForTheirLevel shows that they
        // are missing without stars and appear when 100 are added.
        frame::SavedIntWrapper("player_info_stars") = 100;
        ASSERT_TRUE(player->Start());
        // An ad reports its end as watched from within Show itself, so a rewarded ad pays out
        // without a real one.
        platform::LocalAds::Screen.Show = [](const auto& ad) { ad.Ended(platform::LocalAds::End::Watched); };
    }
    // Takes the first event of the type that is available in whatever state, so one whose time is
    // over but which still waits for the player is found too. Null when there is none, which
    // callers check before use or expect.
    template <class T>
    std::shared_ptr<T> Running() {
        for (auto& event : live::Events().GetEvents<T>())
            if (event->State() != live::UniqueEventState::NotAvailable) return event;
        return nullptr;
    }
    /// Offers one task of each kind on Monday, whatever events run.
    void Offer(const std::vector<DailyTaskType>& kinds) {
        // The daily limit of 20 lies well above the six kinds of the longest list offered here, so
        // it cuts nothing off.
        DailyTasksConfiguration configuration{
            .Id = 1, .ForceAllTasksAvailable = true, .TasksCountPerDay = 20};
        // Seven days exist but Monday alone gets tasks. Tests start later in the week, such as on
        // Thursday 17 December 2026, and still find Monday's tasks open.
        auto& difficulty = configuration.Difficulties.emplace_back();
        difficulty.Days.resize(7);
        // The id is the number of the kind plus one, so a kind numbered 0 gets id 1. IsDone finds
        // tasks by the same sum, so both must change together, and a kind listed twice would give
        // two tasks one id.
        for (auto kind : kinds)
            difficulty.Days[0].Tasks.push_back(
                {int(kind) + 1, kind, 1, 10, {economy::IAPPayoutType::energy, 1}});
        // The hint is switched on here because the UseHint test taps its button in the book.
        const nlohmann::json server{
            {"DailyTasksConfig", frame::ToJson(DailyTasksConfig{600, {configuration}})},
            {"BoostersConfig", R"({"IsBoostersActiveInCore": "true", "IsHintActiveInCore": true})"}};
        test::ServeSettings(data, server.dump());
    }
    /// Opens the book with all its stickers.
    void OpenBook(content::StickerBookRepository book) {
        // Stickers have to be opened before the book is entered, otherwise there would be nothing
        // to paste. The raised event takes the place of a tap on the book.
        for (int i = 0; i < book.StickersCount(); ++i) book.SetStickerOpened(i);
        player->Scene().OnGoToStickerBook.Raise(book.Id());
        ASSERT_TRUE(player->WaitForBook());
        player->game.Seconds(2);
    }
    // Pastes until the book is complete, with two tries to spare: a book of 10 stickers gets at
    // most 12. The limit makes a book that never completes fail at the finale instead of looping
    // for ever.
    void FinishBook(const content::StickerBookRepository& book) {
        for (int i = 0; i < book.StickersCount() + 2 && !book.IsStickerBookComplete(); ++i) {
            player->Paste();
            player->game.Seconds(0.4f);
        }
        ASSERT_TRUE(player->WatchFinale());
    }
    /// The board of an event, with its story read and its lesson closed; null when there is no way in.
    EventBoardScene* Enter(BoardEventWrapper& event) {
        player->CloseWindows();
        // Callers assert on the result, so an event that refuses to start fails the test there.
        if (!event.TryStartEvent()) return nullptr;
        player->game.Seconds(10);
        player->game.Tap("Play");
        // Looks the board up anew at each call, since the scene changes while the test waits and a
        // pointer taken earlier would be null.
        auto board = [] { return engine::Stage::Scene().GetInChildren<EventBoardScene>(); };
        // Finding the scene is not enough: its interface is built a little later, and the pass
        // button serves as the sign that it is there.
        player->game.WaitFor([&] { return board() && board()->GetNode().Find("Interface/OpenBattlePass"); });
        player->CloseWindows(10);
        return board();
    }
    /// The windows of passes, which belong to the scene, and all others.
    void CloseAll() {
        // The passes are gathered before the first is hidden, so hiding one cannot disturb the
        // search through the scene.
        std::vector<live::BattlePassView*> passes;
        engine::Stage::Scene().CollectInChildren(passes);
        for (auto* pass : passes) pass->HidePopUp();
        player->CloseWindows(2);
    }
    /// Others may have more to show at that moment.
    void ScrollTo(const live::UniqueEventWrapper& event) {
        // Widgets are matched by node name, which equals the id of their event. With no match
        // nothing scrolls, and the tap that follows in the test will miss.
        engine::Node& scene = player->Scene().GetNode();
        std::vector<live::EventView*> widgets;
        scene.CollectInChildren(widgets);
        for (auto* widget : widgets)
            if (widget->GetNode().Name() == event.Id())
                scene.GetInChildren<live::IconSlotService>()->AutoScrollToSection(*widget);
        player->game.Seconds(1);
    }
    // Needs a running daily tasks event and a kind that was given to Offer; neither is checked
    // here.
    bool IsDone(DailyTaskType kind) {
        return Running<DailyTasksEventWrapper>()->Tasks()->GetViewModel(int(kind) + 1)->IsCompleted();
    }

    // Declared before the player so that it is destroyed after it, and kept outside it so that the
    // saves outlive a restart.
    test::TemporaryFolder data;
    std::optional<test::Paster> player;
};

// Finishes the six kinds one after another without claiming a prize, which is why the claimable
// count at the end must equal the number of kinds offered.
TEST_F(WeeklyGoals, DailyTasksAreCountedByPlaying) {
    using enum DailyTaskType;
    const std::vector kinds{LogInDays,       MergeCore, CollectCoreSticker,
                            SpendBaseEnergy, SpendGems, WatchRewardedVideo};
    Offer(kinds);
    Start({2026, 12, 17, 12});
    ASSERT_TRUE(player->CloseWindows<DailyTasksPopUp>()) << "it shows itself now and then";
    player->game.Seconds(1);
    player->game.Picture("goals_daily_tasks");
    player->CloseWindows();
    auto tasks = Running<DailyTasksEventWrapper>()->Tasks();
    auto isDone = [&](DailyTaskType kind) { return IsDone(kind); };
    // Starting the game is itself the login, so this is done before the player touches anything.
    EXPECT_TRUE(isDone(LogInDays));

    player->Settle();
    // Checked before the merge to prove that it is the merge that counts, not the start of the
    // game.
    EXPECT_FALSE(isDone(MergeCore));
    player->Merge();
    player->game.Seconds(1);
    EXPECT_TRUE(isDone(MergeCore));
    player->MergeAll();
    EXPECT_TRUE(isDone(CollectCoreSticker));
    player->CloseWindows(2);
    player->game.Tap(player->FirstEmitter().GetNode());
    player->game.Seconds(1);
    EXPECT_TRUE(isDone(SpendBaseEnergy));
    EXPECT_TRUE(economy::PayGems(1, "test"));
    EXPECT_TRUE(isDone(SpendGems));
    // The reward callback is empty because the task has to count the watched ad by itself.
    economy::WatchAd(config::AdRewardPlacement::not_enough_energy, {}, [] {});
    EXPECT_TRUE(player->game.WaitFor([&] { return isDone(WatchRewardedVideo); }));
    player->game.Picture("goals_toast");
    EXPECT_EQ(tasks->GetClaimableRewardsCount(), int(kinds.size()));
}

// Starts the player directly instead of through the fixture's Start, which would save 100 stars
// beforehand. The stars are then added in the running game, so the event has to appear without a
// restart.
TEST_F(WeeklyGoals, DailyTasksWaitForTheirLevel) {
    player.emplace(data);
    ASSERT_TRUE(player->Start());
    EXPECT_FALSE(Running<DailyTasksEventWrapper>());
    frame::Service<profile::IPlayerInfoProvider>().AddStars(100);
    EXPECT_TRUE(Running<DailyTasksEventWrapper>());
}

TEST_F(WeeklyGoals, DailyTasksGoOnWhenAWeekBegins) {
    // Compares the widget's event by address with the one running now. A widget left over from
    // last week's event would therefore not count as seen.
    auto isSeen = [this] {
        std::vector<live::EventView*> views;
        engine::Stage::Scene().CollectInChildren(views);
        return std::ranges::any_of(views, [this](auto* view) {
            return view->GetNode().IsActive() && &view->Event() == Running<DailyTasksEventWrapper>().get();
        });
    };
    // The week turns once with the board on screen and once with the events page open, as the two
    // show their widgets in different places.
    for (const bool isInMenu : {false, true}) {
        Start({2026, 12, 27, 23, 55});  // a Sunday
        player->CloseWindows();
        if (isInMenu) {
            player->Scene().BackButtonClicked.Raise();
            ASSERT_TRUE(player->game.WaitFor([&] { return player->game.IsSeen("Events"); }));
            player->game.Seconds(1);
            player->game.Tap("Events");
            player->game.Seconds(1);
        }
        ASSERT_TRUE(isSeen());
        // The player looks at another app meanwhile.
        player->game.Loop().SetPaused(true);
        // The clock jumps ten minutes with the loop paused, from 23:55 on Sunday to 00:05 on
        // Monday. The game runs no frames in between and meets the new week at once when it
        // resumes.
        engine::Time::Advance(600);
        player->game.Loop().SetPaused(false);
        player->game.Seconds(3);
        EXPECT_TRUE(isSeen()) << (isInMenu ? "on the events page" : "on the strip");
    }
}

TEST_F(WeeklyGoals, DailyTasksAreCountedInOtherScenesToo) {
    using enum DailyTaskType;
    Offer({CompleteClassicStickerBook, UseHint, MergeFruitDropItem, ReachFruitDropScore});
    Start({2026, 12, 18, 12});
    player->CloseWindows();
    auto book = frame::Service<content::ILevelConfigsContainer>().GetFirstRepository();
    OpenBook(book);
    // The hint comes before the book is finished, while there are still stickers to paste.
    player->game.Tap(player->Book()->GetNode().GetInChildren<book::HintButton>()->GetNode());
    EXPECT_TRUE(IsDone(UseHint));
    player->game.Seconds(1);
    FinishBook(book);
    EXPECT_TRUE(IsDone(CompleteClassicStickerBook));

    auto fruits = Running<minigame::FallStickersEventWrapper>();
    ASSERT_TRUE(fruits);
    EXPECT_EQ(Running<DailyTasksEventWrapper>()->Tasks()->GetViewModel(int(ReachFruitDropScore) + 1)->Title,
              "Score 1 in " + fruits->Title())
        << "the event has another name each time";
    // The event is marked as started and its skin fetched before the attempt to enter it.
    fruits->TrySetStarted();
    fruits->FetchEventSkin();
    ASSERT_TRUE(fruits->TryStartEvent());
    // As in Enter, the box is looked up at each poll, and its Engine node tells that it is ready
    // for drops.
    auto box = [] { return engine::Stage::Scene().GetInChildren<minigame::FallStickerMergeEntryPoint>(); };
    ASSERT_TRUE(player->game.WaitFor([&] { return box() && box()->GetNode().Find("Engine"); }));
    player->game.Seconds(2);
    // Drops land on the same spot, one a second, so that they pile up until two alike meet. Forty
    // is the limit, not the expected number. The merge also brings the score that the other task
    // asks for.
    for (int i = 0; i < 40 && !IsDone(MergeFruitDropItem); ++i) {
        player->game.TapAt({540, 1100});
        player->game.Seconds(1);
    }
    EXPECT_TRUE(IsDone(MergeFruitDropItem));
    EXPECT_TRUE(IsDone(ReachFruitDropScore));
}

TEST_F(WeeklyGoals, DailyTasksAreCountedByDeliveriesAndBubbles) {
    using enum DailyTaskType;
    Offer({UnlockBubble, SpendGems, SendDeliveryElement, CompleteDeliveryBook});
    // Saved before Start so that the delivery lessons count as done when the game loads and do not
    // cover the board.
    frame::SavedIntWrapper("delivery_hard_tutor_complete") = 1;
    frame::SavedIntWrapper("delivery_is_info_show") = 1;
    Start({2026, 12, 18, 12});
    core::TutorConstants::SetMergeHardTutorComplete();
    core::TutorConstants::IsCollectableMergeHardTutorComplete = true;
    core::CollectRewardFromBubbleRepository().IncrementNumberOfBubblesCollected();
    player->CloseWindows();
    ASSERT_TRUE(player->Scene().CustomEmitter().TrySpawn("bubble_energy_ball_2", {0, 0}));
    player->game.Seconds(2);
    player->Settle();
    // The bubble was spawned last, so it is the last of the stickers.
    player->game.TapAt(player->Where(*player->Stickers().back()));
    player->game.Seconds(1);
    player->game.Picture("goals_bubble");
    auto& bubble = frame::Service<frame::IPopUpService>().GetPopUp<core::OpenBubblePopUp>();
    ASSERT_TRUE(bubble.IsOpen());
    // The button is labelled with the price, which is read from the bubble itself so that the test
    // does not depend on the number.
    ASSERT_TRUE(player->game.Tap(std::to_string(player->Board()
                                                    .Stickers()
                                                    .GetStickers(board::EnergyBallInBubble)[0]
                                                    ->GetNode()
                                                    .Get<board::Bubble>()
                                                    ->OpenPrice())));
    // One payment completes two tasks: the opened bubble and the gems spent on it.
    EXPECT_TRUE(IsDone(UnlockBubble));
    EXPECT_TRUE(IsDone(SpendGems)) << "with which it was opened";

    // The delivery is counted as ready behind the scene's back, so the core state is entered again
    // to build a scene that offers it. The player is started directly here, which leaves the clock
    // and the stars as they are.
    board::DeliveryGlobalRepository().IncrementReadyToSendCount();
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    player->game.Frames(5);
    ASSERT_TRUE(player->Start());
    player->CloseWindows();
    ASSERT_TRUE(player->game.Tap("Send"));
    player->game.Seconds(1);
    EXPECT_TRUE(IsDone(SendDeliveryElement));

    frame::SavedIntWrapper("sticker_book_hint_tutor_end") = 1;
    content::StickerBookRepository book("delivery_flowers");
    OpenBook(book);
    FinishBook(book);
    EXPECT_TRUE(IsDone(CompleteDeliveryBook));
}

TEST_F(WeeklyGoals, DailyTasksAreCountedInARace) {
    Offer({DailyTaskType::ReachHorseRaceStage});
    Start({2026, 12, 27, 12});
    auto race = Running<RaceEventWrapper>();
    ASSERT_TRUE(race);
    player->CloseWindows();
    // Waits for a button, gives its window a second to settle, then taps. A label listed twice in
    // a row stands for two taps, each with its own wait.
    auto tapThrough = [&](std::initializer_list<const char*> buttons) {
        for (const char* button : buttons) {
            player->game.WaitFor([&] { return player->game.IsSeen(button); });
            player->game.Seconds(1);
            player->game.Tap(button);
        }
    };
    tapThrough({"Start race", "Start race", "OK", "Merge!", "Merge!"});
    player->CloseWindows();
    ASSERT_TRUE(player->Settle());
    // Brings the player so close to the goal that the points of one merge lead to the results.
    race->GetRace().Player()->FastAddScore(59);
    ASSERT_TRUE(player->Merge());
    tapThrough({"Results", "Continue", "Take"});
    EXPECT_TRUE(player->game.WaitFor([&] { return IsDone(DailyTaskType::ReachHorseRaceStage); }));
}

// One row of the parameterised test: an event with a board, the energy its emitter takes, and the
// tasks for spending that energy and for pasting in its book.
struct BoardEventGoals {
    live::UniqueEventType event;
    economy::EnergyType energy;
    DailyTaskType spend, paste;
};
// GoogleTest finds this by its name and argument type, and prints the event instead of raw bytes
// when a case fails.
void PrintTo(const BoardEventGoals& goals, std::ostream* out) {
    *out << live::ToText(goals.event);
}
class BoardEventGoalsTest : public WeeklyGoals, public testing::WithParamInterface<BoardEventGoals> {};

TEST_P(BoardEventGoalsTest, DailyTasksAreCountedThere) {
    const BoardEventGoals& goals = GetParam();
    Offer({goals.spend, goals.paste});
    Start({2026, 12, 24, 12});
    // Replaces the calendar with the daily tasks and the event under test, whatever the real one
    // holds for that day. The size check stops rows of the tested event once the list has two
    // entries, so with the daily tasks listed first a single such row is taken.
    live::UniqueEventsConfig today;
    for (const auto& row : config::GetConfig<live::UniqueEventsConfig>()->Events)
        if (row->UniqueEventType == live::UniqueEventType::DailyTasks ||
            (row->UniqueEventType == goals.event && today.Events.size() < 2)) {
            // The row is copied because the loaded configuration shares it; changing the dates in
            // place would alter that too.
            today.Events.push_back(std::make_shared<live::UniqueEventInfo>(*row));
            // Began an hour ago and lasts two days from then, so 47 hours are left and the event
            // cannot end during the test.
            today.Events.back()->Start = frame::TimeUtils::NowTime().AddSeconds(-3600);
            today.Events.back()->End = today.Events.back()->CriticalStart =
                today.Events.back()->Start.AddDays(2);
        }
    live::Events().Initialize(today, frame::Constants::PlayerLevel);
    player->CloseWindows();
    frame::Service<economy::IEnergyService>().Add(goals.energy, 10);
    auto event = Running<BoardEventWrapper>();
    ASSERT_TRUE(event);
    EventBoardScene* scene = Enter(*event);
    ASSERT_TRUE(scene);
    const std::string id = event->TargetStickerBookId();
    // The emitter that feeds the wanted book carries the id of that book.
    player->game.Tap(scene->Emitters().Find(id)->GetNode());
    player->game.Seconds(1);
    EXPECT_TRUE(IsDone(goals.spend));

    content::StickerBookRepository book(id);
    for (int i = 0; i < book.StickersCount(); ++i) book.SetStickerOpened(i);
    frame::SavedIntWrapper("sticker_book_hint_tutor_end") = 1;
    player->game.Tap("Stick it!");
    ASSERT_TRUE(player->WaitForBook());
    // Stops at the first paste that counts; the book need not be finished.
    for (int i = 0; i < 10 && !IsDone(goals.paste); ++i) {
        player->game.Seconds(0.5f);
        player->Paste();
    }
    EXPECT_TRUE(IsDone(goals.paste));
}

using enum economy::EnergyType;
// Blue energy belongs to the ordinary story and big book, special energy to their special
// versions. A further board event needs its own row here.
INSTANTIATE_TEST_SUITE_P(
    All, BoardEventGoalsTest,
    testing::Values(BoardEventGoals{live::UniqueEventType::StoryLine, Blue, DailyTaskType::SpendBlueEnergy,
                                    DailyTaskType::PasteStory},
                    BoardEventGoals{live::UniqueEventType::StoryLineSpecial, Special,
                                    DailyTaskType::SpendSpecialEnergy, DailyTaskType::PasteStorySpecial},
                    BoardEventGoals{live::UniqueEventType::BigStickerBook, Blue,
                                    DailyTaskType::SpendBlueEnergy, DailyTaskType::PasteBigStickerBook},
                    BoardEventGoals{live::UniqueEventType::BigSpecialStickerBook, Special,
                                    DailyTaskType::SpendSpecialEnergy,
                                    DailyTaskType::PasteBigStickerBookSpecial}));

TEST_F(WeeklyGoals, BooksFinishedMeanwhileMoveOnTheRoad) {
    Start({2026, 12, 30, 12});
    auto road = Running<ProgressRoadEventWrapper>();
    ASSERT_TRUE(road && road->Road());
    player->CloseWindows();
    const int books = road->Road()->CellCount();
    // Completed silently, as if the books had been finished with nobody watching the road, so the
    // cells still have to be presented later.
    for (int i = 0; i < books; ++i)
        content::StickerBookRepository(road->Road()->GetCell(i).StickerBookId).SilentSetStickerBookComplete();
    Start({2026, 12, 30, 13});
    road = Running<ProgressRoadEventWrapper>();
    EXPECT_EQ(road->Road()->MiniPresentedCount(), 0);
    // Other windows may come first, so closing is tried up to three times until the road has
    // presented its cells.
    for (int i = 0; i < 3 && road->Road()->MiniPresentedCount() == 0; ++i) player->CloseWindows();
    EXPECT_EQ(road->Road()->MiniPresentedCount(), books);
    player->CloseWindows();
    ScrollTo(*road);
    player->game.Picture("goals_board");
    ASSERT_TRUE(player->game.Tap("Collect!"));
    player->game.Seconds(5);
    player->game.Picture("goals_road");
    ASSERT_TRUE(player->game.Tap("Collect"));
    EXPECT_EQ(road->Road()->StageNumber(), 2);
    const auto& counters = economy::RewardsPopUp().SmartCurrencyView().GetNode();
    EXPECT_EQ(counters.Alpha(), 0);
    // The offer that comes with the prize is declined at each poll, because the counters appear
    // only after it is gone.
    EXPECT_TRUE(player->game.WaitFor([&] {
        player->game.Tap("No, thanks");
        return counters.Alpha() == 1;
    })) << "the counters are hidden on the road, but a prize flies to them";
    player->game.Picture("goals_road_prize");

    // Tuesday of the next week. The second stage was begun but not finished, so the player is told
    // of the failure and the road is gone.
    Start({2027, 1, 5, 12});
    EXPECT_TRUE(player->CloseWindows<ProgressRoadFailPopUp>())
        << "the time was over while the player was away";
    EXPECT_FALSE(Running<ProgressRoadEventWrapper>());
}

TEST_F(WeeklyGoals, WhoComesBackTooLateGetsWhatWasWon) {
    Start({2026, 12, 30, 12});
    auto road = Running<ProgressRoadEventWrapper>();
    ASSERT_TRUE(road && road->Road());
    player->CloseWindows();
    Running<DailyTasksEventWrapper>()->Tasks()->SetAllDebugTasksProgress(100);
    for (int i = 0; i < road->Road()->CellCount(); ++i)
        content::StickerBookRepository(road->Road()->GetCell(i).StickerBookId).SilentSetStickerBookComplete();
    // The silent completions above tell nobody, so the finished books are announced here once for
    // all of them.
    frame::Service<frame::IGlobalActionsService>().CompleteClassicStickerBook();

    // Monday noon, after the week has ended with a finished stage and its prize unclaimed. The
    // prize is paid out, no failure is shown, and the road goes on at stage 2.
    Start({2027, 1, 4, 12});
    EXPECT_TRUE(player->game.WaitFor([] { return economy::RewardsPopUp().IsRewardAnimationActive(); }));
    player->game.Seconds(1);
    player->game.Picture("goals_late_prizes");
    EXPECT_FALSE(player->CloseWindows<ProgressRoadFailPopUp>());
    road = Running<ProgressRoadEventWrapper>();
    ASSERT_TRUE(road && road->Road());
    EXPECT_EQ(road->Road()->StageNumber(), 2);
    EXPECT_TRUE(road->IsStageInProgress());
}

TEST_F(WeeklyGoals, WhatAWeekOwesAtItsEndIsShownOnceAndOnTheSameVisit) {
    const TimeSave monday{2027, 1, 4};
    // 90 seconds before midnight, 23:58:30 on Sunday, leaves time to prepare while the old week
    // still runs.
    Start(monday.AddSeconds(-90));
    player->CloseWindows();
    const auto tasks = Running<DailyTasksEventWrapper>();
    tasks->Tasks()->SetAllDebugTasksProgress(100);
    // Whoever has seen the tasks needs no toasts, which would go on into the new week.
    tasks->ShowDailyTasks();
    player->CloseWindows(1);
    ui::EndTurns();
    auto& shop = frame::Service<frame::IPopUpService>().ShowPopUp<economy::ShopView>();
    // An open shop shows whatever it hears of; here only the gift of the new week.
    int heard = 0;
    auto paid = economy::Rewards().ONPurchaseComplete.Subscribe([&](const auto&) { ++heard; });
    // Guards the premise: had the preparation taken longer than the 90 seconds, the week would
    // have turned before the count began.
    ASSERT_LT(frame::TimeUtils::NowTime(), monday);
    while (frame::TimeUtils::NowTime() < monday.AddSeconds(5)) player->game.Seconds(0.5f);
    EXPECT_EQ(heard, 1);
    const auto& rewards = economy::RewardsPopUp();
    // The gift has arrived, but its animation must wait while the shop is open and start once the
    // shop is hidden.
    EXPECT_FALSE(rewards.IsRewardAnimationActive());
    shop.HidePopUp();
    EXPECT_TRUE(player->game.WaitFor([&] { return rewards.IsRewardAnimationActive(); }));
    player->game.Seconds(1);
    player->game.Picture("goals_week_over");
}

TEST_F(WeeklyGoals, FlowersGrowOnTheBoard) {
    Start({2026, 12, 25, 12});
    auto flowers = Running<FlowersEventWrapper>();
    ASSERT_TRUE(flowers);
    player->CloseWindows();
    player->Settle();
    // Reports the same sticker as collected again and again, up to 40 times, until the first level
    // is reached; no real merges are needed.
    for (int i = 0; i < 40 && flowers->PassModel().Level() == 0; ++i)
        player->Board().Events.OnCollect.Raise(*player->Stickers().front());
    EXPECT_GT(flowers->PassModel().Level(), 0);
    player->game.Seconds(3);
    player->CloseWindows();
    ScrollTo(*flowers);
    player->game.Picture("goals_flowers");
    // The widget is found by its caption, the progress text of this very moment, so it is computed
    // right before the tap.
    ASSERT_TRUE(player->game.Tap(flowers->CalculateProgress().Text()));
    player->game.Seconds(2);
    player->game.Picture("goals_flowers_pass");
    EXPECT_TRUE(player->game.IsSeen("Unlock all"));
}

TEST_F(WeeklyGoals, FlowersWaitToBePicked) {
    Start({2026, 12, 25, 12});
    auto flowers = Running<FlowersEventWrapper>();
    // The event's own count and the level of its pass are raised separately; the rewards checked
    // below come from the pass.
    flowers->AddFlowers(200);
    flowers->PassModel().UpdateBattlePassLevelBacked(200);
    ASSERT_TRUE(flowers->PassModel().HasUncollectedRewards());
    Start({2026, 12, 31, 12});
    flowers = Running<FlowersEventWrapper>();
    ASSERT_TRUE(flowers);
    EXPECT_FALSE(player->CloseWindows<live::EventYourRewardsPopUp>()) << "only a tap asks for them";
    player->CloseWindows();
    ScrollTo(*flowers);
    player->game.Picture("goals_flowers_end");
    ASSERT_TRUE(player->game.Tap("Collect!"));
    player->game.Seconds(1);
    player->game.Picture("goals_flowers_rewards");
    ASSERT_TRUE(player->game.Tap("Collect"));
    // The event is over only once its rewards are taken, which is why it could still be found
    // after its last day.
    EXPECT_TRUE(flowers->IsEnded());
    EXPECT_FALSE(flowers->PassModel().HasUncollectedRewards());
}

TEST_F(WeeklyGoals, FlowersWithNothingLeftToPickSayThatTheyHaveEnded) {
    Start({2026, 12, 25, 12});
    auto flowers = Running<FlowersEventWrapper>();
    flowers->AddFlowers(200);
    auto& pass = flowers->PassModel();
    pass.UpdateBattlePassLevelBacked(200);
    // Marks one cell for each level reached, counted from zero: at level 3 these are cells 0, 1
    // and 2. With them collected, the widget offers Ended instead of Collect!.
    for (int i = 0; i < pass.Level(); ++i) pass.SetRewardCollect(pass.GetCellId(i, true));
    Start({2026, 12, 31, 12});
    flowers = Running<FlowersEventWrapper>();
    ASSERT_TRUE(flowers);
    player->CloseWindows();
    ScrollTo(*flowers);
    player->game.Picture("goals_flowers_ended");
    ASSERT_TRUE(player->game.Tap("Ended"));
    EXPECT_TRUE(flowers->IsEnded());
}

TEST_F(WeeklyGoals, FlowersGrowBesideTheBoardOfAnotherEvent) {
    Start({2026, 12, 25, 12});
    auto flowers = Running<FlowersEventWrapper>();
    auto story = Running<BoardEventWrapper>();
    ASSERT_TRUE(flowers && story);
    flowers->AddFlowers(1);
    // Marks the lesson of this board as done before entering, so that it does not hold back taps
    // or the pass of the flowers.
    frame::SavedBoolWrapper(story->Kind().TutorKey) = true;
    EventBoardScene* scene = Enter(*story);
    ASSERT_TRUE(scene);
    CloseAll();
    EXPECT_TRUE(player->game.IsSeen(flowers->CalculateProgress().Text()));
    player->game.Tap(scene->Emitters().Find(story->TargetStickerBookId())->GetNode());
    player->game.Seconds(2);
    // The loop below takes the front sticker, which must exist.
    ASSERT_FALSE(scene->Board().Stickers().GetActiveStickers().empty());
    // Runs until the count moves, since a collected sticker need not bring a flower each time.
    const int before = flowers->CurrentCount();
    for (int i = 0; i < 40 && flowers->CurrentCount() == before; ++i)
        scene->Board().Events.OnCollect.Raise(*scene->Board().Stickers().GetActiveStickers().front());
    player->game.Seconds(3);
    player->game.Picture("goals_icons");
    ASSERT_TRUE(player->game.Tap(flowers->CalculateProgress().Text()));
    player->game.Seconds(2);
    EXPECT_TRUE(player->game.IsSeen(flowers->PassModel().Config().Name));
}

TEST_F(WeeklyGoals, TheLessonOfTheFlowersWaitsForThatOfTheBoard) {
    Start({2026, 12, 25, 12});
    auto flowers = Running<FlowersEventWrapper>();
    auto story = Running<BoardEventWrapper>();
    ASSERT_TRUE(flowers && story);
    // Enough flowers for a level with a reward, so the lesson of the pass has a reason to begin as
    // soon as it may.
    flowers->AddFlowers(200);
    flowers->PassModel().UpdateBattlePassLevelBacked(200);
    EventBoardScene* scene = Enter(*story);
    ASSERT_TRUE(scene);
    CloseAll();
    EXPECT_FALSE(core::BattlePassTutor::IsTutorEnd());
    player->game.Tap(scene->Emitters().Find(story->TargetStickerBookId())->GetNode());
    player->game.Seconds(2);
    // Goes through the full forty without stopping early: even after that many collected stickers
    // the lesson of the pass must still hold back.
    for (int i = 0; i < 40; ++i)
        scene->Board().Events.OnCollect.Raise(*scene->Board().Stickers().GetActiveStickers().front());
    player->game.Seconds(2);
    EXPECT_FALSE(core::BattlePassTutor::IsTutorEnd());
    // Removing the board's tutor stands for the end of its lesson; after that the other one has to
    // run to its end by itself.
    engine::Stage::Scene().GetInChildren<EventBoardTutor>()->GetNode().Destroy();
    EXPECT_TRUE(player->game.WaitFor([] { return core::BattlePassTutor::IsTutorEnd(); }));
}

}  // namespace
