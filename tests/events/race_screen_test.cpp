/*
 * Plays the race through its real windows: tests tap buttons by their text, let animations run and
 * compare what is on screen with the state of the race. Event builds a race event from a schedule
 * row, and the fixture's helpers merge, wait and tap on the event held in the fixture. Progress
 * lives in the preferences under the run's id, so building an event with the same id resumes it
 * and a new id begins another run. Pass lets the windows move, while Wait also ticks the event so
 * that the race goes on.
 */
#include "economy/rewards/reward_pictures.h"
#include "events/race/race_event.h"
#include "events/race/race_pop_ups.h"
#include "events/race/race_view.h"
#include "events/rewards_screen.h"

namespace events {
namespace {

/// The whole race with its windows, without a board.
class RaceScreen : public RewardsScreen {
  protected:
    RaceScreen() {
        // A fixed seed gives the same draws in each run, so the pictures and the rivals' progress
        // can be repeated.
        engine::Random::Shared().Seed(5);
        event = Event("run_1");
    }
    // Runs from 9:00 on the given day in March 2025 to 9:00 two days later. The clock must lie
    // within that time for a race to be played; race picks the look and id the stored run.
    static std::shared_ptr<RaceEventWrapper> Event(const std::string& id, const std::string& race = "race_1",
                                                   int day = 6) {
        auto row = std::make_shared<live::UniqueEventInfo>();
        row->Id = id;
        row->UniqueEventId = race;
        row->UniqueEventType = live::UniqueEventType::RaceEvent;
        row->Start = {2025, 3, day, 9};
        row->CriticalStart = row->End = {2025, 3, day + 2, 9};
        auto event = std::make_shared<RaceEventWrapper>(row, [] { return 10; });
        event->TrySetStarted();
        return event;
    }
    template <class T>
    T& Get() {
        return popUps->GetPopUp<T>();
    }
    RaceEventWrapper::Race& Race() { return event->GetRace(); }
    // A merge is worth one point here: 42 merges show as "42/60".
    void Merge(int count) {
        for (int i = 0; i < count; ++i) event->HandleMerge({0, 0});
    }
    /// Seconds in which the race goes on.
    void Wait(int seconds) {
        // Goes second by second, so the event ticks as often as in a running game instead of
        // catching up in one jump.
        for (int i = 0; i < seconds; ++i) {
            engine::Time::Advance(1);
            event->Tick();
        }
    }
    // Hides the base class's Tap, which is why that one is called by its full name. A failed
    // ASSERT leaves just this helper, and the test goes on.
    void Tap(engine::Node& window, std::string_view text) {
        engine::Node* found = Find(window, text);
        ASSERT_TRUE(found) << text;
        Screen::Tap(*found);
    }
    // Leads from the hub to the race view, with time between the steps for the windows to come and
    // go. On return the tour is running.
    void Start() {
        Race().StateMachine->OpenView();
        Pass(0.5f);
        Tap(Get<RaceHubPopUp>().GetNode(), "Start race");
        Pass(3);
        Get<RaceInfoPopUp>().HidePopUp();
        Get<RaceInfoPopUp>().HidePopUp();
        Pass(4);
    }

    std::shared_ptr<RaceEventWrapper> event;
};

TEST_F(RaceScreen, ARaceFromTheHubToTheReward) {
    Race().StateMachine->OpenView();
    Pass(0.6f);
    Show("race_hub");
    auto& hub = Get<RaceHubPopUp>();
    const int energy = iap->GetAmount(economy::IAPPayoutType::energy);
    engine::Node* start = Find(hub.GetNode(), "Start race");
    ASSERT_TRUE(start);
    Screen::Tap(*start);
    Screen::Tap(*start);
    EXPECT_GT(iap->GetAmount(economy::IAPPayoutType::energy), energy);
    Pass(6);
    Show("race_info");
    EXPECT_TRUE(Get<RaceInfoPopUp>().IsOpen());
    Tap(Get<RaceInfoPopUp>().GetNode(), "OK");
    Pass(1.4f);
    Show("race_search");
    // A moment in the middle of the search: three of the five racers, the player among them, have
    // been found.
    EXPECT_TRUE(Find(Get<RaceSearchPlayerView>().GetNode(), "Players:\n3/5"));
    Pass(3);
    auto& view = Get<RaceView>();
    EXPECT_TRUE(view.IsOpen());
    Show("race_start");
    std::vector<economy::ChestView*> chests;
    view.GetNode().CollectInChildren(chests);
    ASSERT_EQ(chests.size(), 3u);
    EXPECT_TRUE(std::ranges::any_of(chests, &economy::ChestView::IsOpen)) << "the first prize is shown";
    for (const auto* chest : chests) {
        const engine::Box place = chest->GetNode().WorldRect();
        // A point in the middle of the chest's width, a tenth of its height above its lower edge:
        // for a chest from y 0 to 100 that is y 10. If a neighbour's bubble lay over it, the hit
        // node would not belong to this chest.
        const engine::Vec2 foot{place.Center().x, place.min.y + 0.1f * place.Size().y};
        const engine::Node* hit = engine::InterfaceAt(engine::View::WorldToScreen(foot));
        ASSERT_TRUE(hit);
        EXPECT_EQ(hit->GetInParents<economy::ChestView>(), chest) << "no bubble covers a chest";
    }

    Tap(view.GetNode(), "Merge!");
    Pass(0.4f);
    EXPECT_FALSE(view.IsOpen());
    // 30 and 12 merges make the 42 checked below, and the last 18 reach the target of 60. The wait
    // between them gives the rivals time to score.
    Merge(30);
    Wait(200);
    Merge(12);
    Race().StateMachine->OpenView();
    Pass(1);
    Show("race_moving");
    Pass(4);
    Show("race");
    EXPECT_TRUE(Find(view.GetNode(), "42/60"));

    Merge(18);
    EXPECT_EQ(Race().State(), RaceTourStateType::EndTour);
    // The finished tour just sets a flag here; the test opens the view itself.
    EXPECT_TRUE(event->IsNeedShowRaceView);
    Pass(0.3f);
    Race().StateMachine->OpenView();
    Pass(0.6f);
    Show("race_end");
    Tap(Get<RaceEndPopUp>().GetNode(), "Results");
    Pass(5);
    Show("race_won");
    Tap(view.GetNode(), "Continue");
    Pass(3);
    Show("race_rewards");
    const int gems = Gems();
    Tap(Get<RaceRewardsPopUp>().GetNode(), "Take");
    EXPECT_GT(Gems(), gems);
    EXPECT_EQ(Race().State(), RaceTourStateType::Break);
    EXPECT_EQ(Race().Data.LeagueIndex(), 1);
}

TEST_F(RaceScreen, ARunThatWasCutOffIsOverUnlessItHadNotBegun) {
    Start();
    auto& view = Get<RaceView>();
    // Climbs two levels from the first lane to the track that holds both lanes and "Tokens", so it
    // depends on how the view is nested.
    const engine::Node& track = *view.GetNode().GetInChildren<RacePanel>()->GetNode().Parent()->Parent();
    const engine::Node& tokens = *track.Find("Tokens");
    // The positions can be compared exactly, because a token that is not running is not moved at
    // all.
    auto places = [&tokens] {
        std::vector<float> places;
        for (size_t i = 0; i < tokens.ChildCount(); ++i)
            places.push_back(tokens.Child(i).AnchoredPosition().x);
        return places;
    };
    auto look = [&](float seconds) {
        Race().StateMachine->OpenView();
        Pass(seconds);
        view.HidePopUp();
        Pass(1);
    };
    // Long enough for the opening to settle, so that before holds the resting places.
    look(5);
    const auto before = places();
    Merge(30);
    // Closed after 0.2 seconds, before the run begins, so the next opening still has the whole run
    // to show.
    look(0.2f);
    Race().StateMachine->OpenView();
    Pass(0.1f);
    EXPECT_EQ(places(), before) << "the run is still to come";
    // 0.9 seconds after opening, the tokens have left their places but the new score is not shown
    // yet. Hiding the view now cuts the run off, and the next opening shows its end at once.
    Pass(0.8f);
    EXPECT_NE(places(), before);
    EXPECT_FALSE(Find(view.GetNode(), "30"));
    view.HidePopUp();
    Pass(1);

    Race().StateMachine->OpenView();
    Pass(0.1f);
    EXPECT_TRUE(Find(view.GetNode(), "30"));
    const auto after = places();
    Show("race_cut_off");
    Pass(5);
    EXPECT_EQ(places(), after);
    Race().TourCoordinator->InitializeRaceView(false);
    EXPECT_EQ(places(), after) << "as after a restart";
}

TEST_F(RaceScreen, WhatAChestHoldsHidesNoRacer) {
    for (const int league : {0, 2}) {  // The prizes of the later tours hold chests.
        engine::Preferences::DeleteAll();
        // Stored after the preferences are emptied and before the event is built, because the race
        // takes its league from the store.
        frame::SavedIntWrapper("race_league_index") = league;
        StartAt({2025, 3, 6, 10});
        event = Event("run_" + std::to_string(league));
        Start();
        auto& view = Get<RaceView>();
        const auto& lane = view.GetNode().GetInChildren<RacePanel>()->GetNode();
        const engine::Box name = lane.GetInChildren<engine::Label>()->GetNode().WorldRect();
        std::vector<economy::ChestView*> chests;
        view.GetNode().CollectInChildren(chests);
        for (size_t i = 0; i < chests.size(); ++i) {
            auto* chest = chests[i];
            if (!chest->IsOpen()) Screen::Tap(chest->GetNode());
            Pass(0.5f);
            Show("race_bubble_" + std::to_string(league) + std::to_string(i));
            ASSERT_TRUE(chest->IsOpen());
            // Y grows upwards, so the lower edge of the open bubble has to lie above the upper
            // edge of the first racer's name.
            EXPECT_GT(chest->GetNode().Find("Panel")->WorldRect().min.y, name.max.y) << "tour " << league;
        }
    }
}

TEST_F(RaceScreen, AnEndedRaceStaysEndedAndTheNextOneBeginsAnew) {
    Race().StateMachine->ChangeState(RaceTourStateType::EndEvent);
    EXPECT_EQ(Event("run_1")->GetRace().State(), RaceTourStateType::EndEvent);
    EXPECT_EQ(Event("run_2")->GetRace().State(), RaceTourStateType::AvailableNotStarted);

    // Building run_2 replaced the stored ended state. It is set again so that SetDuration has an
    // ended race to revive.
    Race().StateMachine->ChangeState(RaceTourStateType::EndEvent);
    event->SetDuration(3600);
    EXPECT_EQ(Race().State(), RaceTourStateType::AvailableNotStarted) << "testers begin it anew";
}

TEST_F(RaceScreen, APrizeWaitsForTheNextRaceAndALostTourDoesNot) {
    // 60 merges reach the target and win a prize, 10 leave the tour to run out of time.
    for (const int merges : {60, 10}) {
        engine::Preferences::DeleteAll();
        StartAt({2025, 3, 6, 10});
        event = Event("run_1");
        Start();
        Merge(merges);
        StartAt({2025, 3, 7, 9});
        event->Tick();
        EXPECT_EQ(Race().State(), RaceTourStateType::EndTour);
        // Long after the first run's end on the 8th. The unclaimed prize must outlast both this
        // tick and the start of run_2.
        StartAt({2025, 3, 20, 9});
        event->Tick();
        event = Event("run_2", "race_1", 20);
        EXPECT_EQ(Race().State(),
                  merges == 60 ? RaceTourStateType::EndTour : RaceTourStateType::AvailableNotStarted);
    }
}

TEST_F(RaceScreen, ItsRulesWearItsLook) {
    event = Event("run_2", "race_2");
    Start();
    auto& info = Get<RaceInfoPopUp>();
    info.ShowPopUp();
    Pass(4);
    Show("race_info_reef");
    std::vector<engine::Picture*> pictures;
    info.GetNode().CollectInChildren(pictures);
    // Stickers are compared as sprites, so the window must show this very one and not a picture
    // that looks alike.
    const auto reef = economy::AsSticker(engine::Sprites::Get("race_reef"));
    EXPECT_TRUE(std::ranges::any_of(pictures, [&](auto* one) { return one->GetSprite() == reef; }));
}

}  // namespace
}  // namespace events
