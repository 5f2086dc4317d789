/*
 * Plays a race event through the real windows, with a test player who taps labels and merges on
 * the board. The fixture keeps one data folder for the whole test, and Start puts a new player on
 * it at a chosen device time, so a second Start acts as closing and reopening the game. The tests
 * then alternate between letting game time pass, tapping, and reading the score and state from the
 * event itself. References into the event belong to the current player and have to be fetched
 * again after another Start.
 */
#include <gtest/gtest.h>

#include "events/race/race_event.h"
#include "events/race/race_pop_ups.h"
#include "events/race/race_view.h"
#include "frame/popups/pop_up_service.h"
#include "frame/saved.h"
#include "game/player.h"
#include "live/event_views.h"
#include "live/events_system.h"
#include "ui/hints/universal_hint_service.h"

namespace {

class Race : public testing::Test {
  protected:
    // May be called repeatedly in a test: the old player is destroyed first and the new one gets
    // the same folder, so saved progress carries over. The clock and the stars are set before the
    // player's own Start, which therefore already runs with both.
    void Start(const frame::TimeSave& day) {
        player.reset();
        player.emplace(data);
        // ShiftDeviceClock takes a distance, not a moment: if the clock reads 1000 and the day is
        // 4600, the shift is 3600.
        engine::Time::ShiftDeviceClock(int64_t(day.Date()) - engine::Time::DeviceClock());
        frame::SavedIntWrapper("player_info_stars") = 100;
        ASSERT_TRUE(player->Start());
    }
    template <class T>
    T& PopUp() {
        return frame::Service<frame::IPopUpService>().GetPopUp<T>();
    }
    template <class T>
    bool WaitFor(float seconds = 12) {
        // Runs the game until the window is open or the seconds are used up. A window that is open
        // already satisfies it too.
        return player->game.WaitFor([this] { return PopUp<T>().IsOpen(); }, seconds);
    }
    // Gives the first race that is available in some state, or null if there is none, so a test
    // asserts it before the first use.
    std::shared_ptr<events::RaceEventWrapper> Event() {
        for (auto& event : live::Events().GetEvents<events::RaceEventWrapper>())
            if (event->State() != live::UniqueEventState::NotAvailable) return event;
        return nullptr;
    }
    // Members are destroyed in reverse order, so the player is gone before the folder it was built
    // on.
    test::TemporaryFolder data;
    std::optional<test::Player> player;
};

}  // namespace

TEST_F(Race, EveryMergeIsAStepFromTheHubToTheNextStage) {
    Start({2026, 12, 27, 12});
    ASSERT_TRUE(Event());
    ASSERT_TRUE(player->CloseWindows<events::RaceHubPopUp>(30)) << "a new race shows itself";
    player->CloseWindows();
    player->game.Picture("race_strip");
    ASSERT_TRUE(player->game.Tap("Start race")) << "on the strip";
    ASSERT_TRUE(WaitFor<events::RaceHubPopUp>());
    player->game.Seconds(1);
    ASSERT_TRUE(player->game.Tap("Start race")) << "in the window";
    ASSERT_TRUE(WaitFor<events::RaceInfoPopUp>());
    player->game.Seconds(4);
    ASSERT_TRUE(player->game.Tap("OK"));
    ASSERT_TRUE(WaitFor<events::RaceView>());
    player->game.Seconds(1);
    // Two taps with no time between them. Their results are not asserted; what counts is that the
    // view is closed a second later.
    player->game.Tap("Merge!");
    player->game.Tap("Merge!");
    player->game.Seconds(1);
    ASSERT_FALSE(PopUp<events::RaceView>().IsOpen());

    player->CloseWindows();
    ASSERT_TRUE(player->Settle());
    // Valid only as long as this player lives. After the restarts below the race is taken from
    // Event() again.
    auto& race = Event()->GetRace();
    ASSERT_EQ(race.Player()->Score(), 0);
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(player->Merge());
        player->game.Frames(20);
        if (i == 0) player->game.Picture("race_merge");
    }
    EXPECT_EQ(race.Player()->Score(), 3);
    // The racer's score and the saved merge count are kept apart, so both are compared. The text
    // \"3/60\" further down shows the same 3 against the goal.
    EXPECT_EQ(race.Data.MergeCount(), 3);
    player->game.Seconds(2);
    EXPECT_TRUE(player->game.IsSeen("3/60"));
    player->game.Picture("race_board");
    ASSERT_TRUE(player->game.Tap("3/60"));
    ASSERT_TRUE(WaitFor<events::RaceView>(2));

    // Merges count even without a widget of the race.
    player->game.Seconds(1);
    player->game.Tap("Merge!");
    player->game.Seconds(1);
    // The views are gathered first and destroyed afterwards, so the walk through the scene is over
    // before nodes vanish. A race view is recognised by its node's name, which equals the event's
    // id.
    std::vector<live::EventView*> views;
    engine::Stage::Scene().CollectInChildren(views);
    for (auto* view : views)
        if (view->GetNode().Name() == Event()->Id()) view->GetNode().Destroy();
    ASSERT_TRUE(player->Settle());
    ASSERT_TRUE(player->Merge());
    player->game.Frames(20);
    EXPECT_EQ(race.Player()->Score(), 4);

    // The game is closed in the middle, and the race is still on, even if the clock was wrong for a visit.
    for (const frame::TimeSave& wrong : {frame::TimeSave{2026, 12, 28, 10}, {2026, 12, 26, 12}}) {
        // One visit is 22 hours after the first start, the other a day before it. Neither may end
        // the race or lose its score.
        Start(wrong);
        player->game.Seconds(3);
    }
    // Back on the right day, twenty minutes after the first start. The 4 merges must still be
    // there, while the summed scores must have grown past 13.
    Start({2026, 12, 27, 12, 20});
    player->game.Seconds(2);
    EXPECT_EQ(Event()->GetRace().Player()->Score(), 4);
    int rivals = 0;
    for (const auto& racer : Event()->GetRace().TourCoordinator->SortedEntities()) rivals += racer->Score();
    EXPECT_GT(rivals, 13) << "they went on meanwhile";

    // From the menu the card leads to the race on the board.
    player->CloseWindows();
    player->Scene().BackButtonClicked.Raise();
    ASSERT_TRUE(player->game.WaitFor([&] { return player->game.IsSeen("Events"); }));
    player->game.Seconds(1);
    player->game.Tap("Events");
    player->game.Seconds(1);
    player->game.Picture("race_card");
    ASSERT_TRUE(player->game.Tap(Event()->GetRace().Data.CurrentTour().TourName));
    // The card was tapped in the menu, so the player has to be brought onto the board again before
    // the race view can be awaited.
    ASSERT_TRUE(player->Start());
    EXPECT_TRUE(WaitFor<events::RaceView>());
    player->game.Seconds(2.5f);
    player->game.Picture("race_view");
    player->game.Tap("Merge!");
    player->game.Seconds(1);

    // The last step ends it, and everything follows by itself.
    ASSERT_TRUE(player->Settle());
    // 4 merges and 55 added points make 59, so the one real merge below is the step that reaches
    // 60.
    Event()->GetRace().Player()->FastAddScore(55);
    ASSERT_TRUE(player->Merge());
    ASSERT_TRUE(WaitFor<events::RaceEndPopUp>());
    player->game.Seconds(1);
    player->game.Tap("Results");
    player->game.Seconds(6);
    player->game.Picture("race_finish");
    ASSERT_TRUE(player->game.Tap("Continue"));
    ASSERT_TRUE(WaitFor<events::RaceRewardsPopUp>());
    player->game.Seconds(4);
    ASSERT_TRUE(player->game.Tap("Take"));
    player->game.Seconds(2);
    EXPECT_FALSE(player->game.IsSeen("Start new stage")) << "a break";
    // The next stage is offered only after a break. Advancing the clock by 600 seconds skips it,
    // and the seconds after that let the game notice.
    engine::Time::Advance(600);
    player->game.Seconds(3);
    EXPECT_TRUE(player->game.IsSeen("Start new stage"));
    player->game.Picture("race_next");
}

TEST_F(Race, WhatThePlayerHasOpenedIsNotToldAgain) {
    Start({2026, 12, 27, 12});
    player->CloseWindows();
    auto& race = Event()->GetRace();
    ASSERT_TRUE(player->game.Tap("Start race"));
    ASSERT_TRUE(WaitFor<events::RaceHubPopUp>());
    player->game.Seconds(1);
    ASSERT_TRUE(player->game.Tap("Start race"));
    // Hidden right after the tap, before more game time passes, so the start of the stage is under
    // way when its window goes. The race must become active all the same, only without its info
    // window.
    PopUp<events::RaceHubPopUp>().HidePopUp();
    player->game.Seconds(6);
    EXPECT_FALSE(PopUp<events::RaceInfoPopUp>().IsOpen()) << "the player has closed the race";
    ASSERT_EQ(race.State(), events::RaceTourStateType::ActiveTour);

    // The race ends while a toast keeps its notice waiting, and the player is faster.
    ui::UniversalHints()->ShowDailyTaskHint({.title = "Merge", .icon = engine::Sprites::Get("gift")}, [] {});
    player->game.Seconds(0.5f);
    race.Player()->FastAddScore(60);
    // Ticked by hand, so the state can be checked at once without running the game, while the
    // toast is still up.
    Event()->Tick();
    ASSERT_EQ(race.State(), events::RaceTourStateType::EndTour);
    player->game.Seconds(1);
    ASSERT_TRUE(player->game.Tap("FINISHED"));
    ASSERT_TRUE(WaitFor<events::RaceEndPopUp>(1));
    player->game.Seconds(1);
    PopUp<events::RaceEndPopUp>().HidePopUp();
    player->game.Seconds(8);
    // A closed result stays closed for these 8 seconds, yet the next tap on \"FINISHED\" must
    // bring it back with the reward still to be taken.
    EXPECT_FALSE(PopUp<events::RaceEndPopUp>().IsOpen());

    ASSERT_TRUE(player->game.Tap("FINISHED"));
    player->game.Seconds(1);
    player->game.Tap("Results");
    player->game.Seconds(6);
    ASSERT_TRUE(player->game.Tap("Continue"));
    ASSERT_TRUE(WaitFor<events::RaceRewardsPopUp>());
    player->game.Seconds(4);
    ASSERT_TRUE(player->game.Tap("Take"));
    player->game.Seconds(6);
    engine::Time::Advance(600);
    player->game.Seconds(5);
    EXPECT_FALSE(PopUp<events::RaceHubPopUp>().IsOpen()) << "after the break the player decides";
}
