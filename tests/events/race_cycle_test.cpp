/*
 * Drives the race's state machine through whole cycles, from the hub over a tour to the reward and
 * the break, with the windows replaced by a fake. The fake keeps the callbacks it is handed, and a
 * test calls them to act as the player; what was shown or granted goes into story, in order. The
 * machine, the coordinator and the data share the stored preferences, so Open can rebuild all
 * three in the middle of a test as a restart would. A callback can be called once its window has
 * been asked for, which fixes the order hub, info, search, end notice, rewards.
 */
#include <set>

#include "events/race_world.h"

namespace events {
namespace {

using frame::UniqueEventState;
using testing::ElementsAre;
using testing::IsEmpty;
using enum RaceTourStateType;

/// Replaces the windows and rewards of the game: it notes all calls, and the test answers for the player.
struct FakePopUps : IRacePopUps {
    // Keeps a reference, so the fixture's own callbacks and this fake write into one list and
    // their order can be compared.
    explicit FakePopUps(std::vector<std::string>& story) : story(story) {}
    bool IsInternet() const override { return isOnline; }
    void ShowNoInternet() override { story.push_back("no internet"); }
    void ShowHub(const std::string& title, const economy::IAPPayout* reward,
                 std::function<void()> onStartRace) override {
        // A reward adds its amount to the title, as in "hub Sprint +5"; a null one adds nothing.
        // The tour does not start here but when the test calls start.
        story.push_back("hub " + title + (reward ? " +" + std::to_string(reward->Amount) : ""));
        start = std::move(onStartRace);
        isHubOpen = true;
    }
    void HideHub() override { isHubOpen = false; }
    void ShowInfo(std::function<void()> onClosed) override { info = std::move(onClosed); }
    void ShowSearch(std::function<void()> onFound) override { found = std::move(onFound); }
    void ShowEndNotice(const std::string&, std::function<void()> onNext) override {
        story.push_back("end");
        next = std::move(onNext);
        isEndNoticeOpen = true;
    }
    void HideEndNotice() override { isEndNoticeOpen = false; }
    void ShowRewards(const economy::Payouts& payouts, std::function<void()> onTake,
                     std::function<void()> onClosed) override {
        amounts.push_back(payouts.front().Amount);
        take = std::move(onTake);
        closed = std::move(onClosed);
    }
    void Grant(const economy::Payouts& payouts, const std::string& placement) override {
        for (const auto& payout : payouts)
            story.push_back("grant " + std::to_string(payout.Amount) + " " + placement);
    }
    // Calls back at once, so whatever waits for the presentation goes on within the same call.
    void Present(const economy::Payouts& payouts, std::function<void()> onPresented) override {
        story.push_back("present " + std::to_string(payouts.front().Amount));
        if (onPresented) onPresented();
    }

    std::vector<std::string>& story;
    bool isOnline = true, isHubOpen = false, isEndNoticeOpen = false;
    std::vector<int> amounts;  ///< Of the first reward at each showing.
    // They stay set after a call, so a test can tap twice. Calling one whose window was not shown
    // yet throws std::bad_function_call.
    std::function<void()> start, info, found, next, take, closed;
};

class RaceCycleTest : public RaceTest {
  protected:
    // Two tours with targets of 10 and 20. The first has two start rewards, so a test can tell
    // whether one or both are granted; only the second is renamed.
    RaceCycleTest() {
        RaceOneTourConfig first = Tour(10, 3), second = Tour(20, 3);
        first.RewardsForStartTour = {{{}, 5}, {{}, 6}};
        second.TourName = "Marathon";
        tours = {first, second};
        Open();
    }
    /// Starts the race from its stored values, as a new start of the game does.
    void Open() {
        // The machine was built on data and coordinator, so it goes before they are replaced.
        machine.reset();
        // The rivals run evenly to 10 points in 3000 seconds, within the hour that a tour lasts.
        data.emplace(tours, 1, BotConfigCollection{{{{"", {}, {{4, 10, 3000, {{1, 1}}}}}}}});
        coordinator.emplace(*data, IconsCount, view, random);
        machine.emplace(
            RaceStateMachine::Callbacks{[](RaceTourStateType) {}, [this] { story.push_back("started"); },
                                        [this] { story.push_back("won"); },
                                        [this] { story.push_back("lost"); }, [this] { return event; }},
            *data, *coordinator, view, popUps);
        // A tour that is under way, finished or waiting for its reward needs its racers back, read
        // from the store rather than drawn anew. Before a tour and in a break there are none to
        // restore.
        if (machine->TourStateType() != AvailableNotStarted && machine->TourStateType() != Break) {
            coordinator->CreateEntities(false);
            coordinator->InitializeRaceView(false);
        }
        // Entering the stored state again also lets it move on: a player stored with 10 of 10
        // points comes back in EndTour, not in ActiveTour.
        machine->ChangeState(machine->TourStateType());
    }
    // Needs a hub that can be opened: no tour running, the event available and the device online.
    // Each callback is set by the step before it. The story is emptied so that tests see just what
    // follows.
    void StartRace() {
        machine->OpenView();
        popUps.start();
        popUps.info();
        popUps.found();
        story.clear();
    }
    // The score must end the tour, or the rivals must have ended it already, since TryNextState is
    // expected to succeed. After a win this stops in Reward, with take still to be called.
    void Finish(int score) {
        coordinator->RacePlayer()->AddScore(score);
        EXPECT_TRUE(machine->TryNextState());
        machine->OpenView();
        popUps.next();
        view.OnEndRace.Raise();
    }
    RaceTourStateType State() const { return machine->TourStateType(); }

    // Declared before popUps, which binds to it. The machine comes last and so is destroyed first,
    // before the things it was built on.
    std::vector<std::string> story;
    UniqueEventState event = UniqueEventState::Available;
    FakePopUps popUps{story};
    std::vector<RaceOneTourConfig> tours;
    std::optional<RaceDataWrapper> data;
    std::optional<RaceTourCoordinator> coordinator;
    std::optional<RaceStateMachine> machine;
};

TEST_F(RaceCycleTest, ATourFromTheStartToTheNextLeague) {
    EXPECT_EQ(machine->GetTimeText(), "START");
    machine->OpenView();
    popUps.start();
    EXPECT_EQ(State(), ActiveTour);
    EXPECT_THAT(story, ElementsAre("hub Sprint +5", "grant 5 race_take_rewards", "started", "present 5"))
        << "only the first start reward";
    // Time spent before the rivals are found does not count: the clock still shows the full hour
    // below.
    Pass(100);
    popUps.info();
    popUps.found();
    EXPECT_EQ(machine->GetTimeText(), "01:00:00") << "the clock starts when the rivals are found";
    EXPECT_TRUE(view.isOpen);

    coordinator->RacePlayer()->AddScore(10);
    EXPECT_TRUE(machine->TryNextState());
    EXPECT_EQ(State(), EndTour);
    EXPECT_EQ(machine->GetTimeText(), "FINISHED");
    machine->OpenView();
    popUps.next();
    EXPECT_EQ(view.type, TourPanelType::Win);
    // Raised twice like a double tap; the second one must not move the state past Reward.
    view.OnEndRace.Raise();
    view.OnEndRace.Raise();
    EXPECT_EQ(State(), Reward);
    story.clear();
    popUps.take();
    popUps.take();
    popUps.closed();
    EXPECT_THAT(story, ElementsAre("grant 10 race_take_rewards", "won")) << "once, whatever is tapped";
    EXPECT_EQ(State(), Break);
    EXPECT_EQ(machine->GetTimeText(), "01:00:00");
    // The break lasts 3600 seconds: after 3599 nothing changes, after 3601 the next tour is on
    // offer.
    Pass(3599);
    EXPECT_FALSE(machine->TryNextState());
    Pass(2);
    EXPECT_TRUE(machine->TryNextState());
    story.clear();
    machine->OpenView();
    EXPECT_THAT(story, ElementsAre("hub Marathon"));
}

TEST_F(RaceCycleTest, TheBreakAndTheNextLeagueDependOnThePlace) {
    // After 60 seconds the rivals have gone a fiftieth of their way, so 10 points win and the
    // league rises to 1. After 3100 they are all at the target, the three prizes are gone and the
    // player stays in league 0.
    struct {
        double seconds;  ///< The rivals need 3000.
        int score;
        RaceTourStateType state;
        int league;
        const char* result;
    } rows[] = {{60, 10, Break, 1, "won"}, {3100, 0, AvailableNotStarted, 0, "lost"}};
    for (const auto& row : rows) {
        engine::Preferences::DeleteAll();
        Open();
        StartRace();
        Pass(row.seconds);
        coordinator->UpdateBots();
        Finish(row.score);
        // A lost tour opens no rewards, so there is nothing to take.
        if (row.league) popUps.take();
        EXPECT_EQ(State(), row.state);
        EXPECT_EQ(data->LeagueIndex(), row.league);
        EXPECT_THAT(story, testing::Contains(row.result));
    }
    EXPECT_EQ(story.back(), "hub Sprint +5") << "without a break the next tour is offered at once";
}

TEST_F(RaceCycleTest, GoesOnAfterARestartInEveryState) {
    StartRace();
    coordinator->RacePlayer()->AddScore(4);
    Open();
    EXPECT_EQ(State(), ActiveTour);
    EXPECT_EQ(coordinator->RacePlayer()->Score(), 4);
    // The 4 points from before the restart and these 6 make the target of 10.
    coordinator->RacePlayer()->AddScore(6);
    Open();
    EXPECT_EQ(State(), EndTour);
    machine->OpenView();
    popUps.next();
    view.OnEndRace.Raise();
    Open();
    EXPECT_EQ(State(), Reward);
    machine->OpenView();
    EXPECT_TRUE(popUps.take);
    popUps.take();
    Open();
    EXPECT_EQ(State(), Break);

    engine::Preferences::SetInt("race_tour_state_index", 99);
    Open();
    EXPECT_EQ(State(), AvailableNotStarted) << "no state that there is";
}

TEST_F(RaceCycleTest, TheEventEndsBetweenTwoToursAndNeverDuringOne) {
    StartRace();
    event = UniqueEventState::Ending;
    EXPECT_FALSE(machine->TryNextState());
    Finish(10);
    EXPECT_EQ(State(), Reward) << "what was won can still be taken";
    popUps.take();
    EXPECT_EQ(State(), EndEvent);
    EXPECT_EQ(machine->GetTimeText(), "Event Ending");
    // The ended state is stored and outlasts a restart, even with the event available again.
    // Restart is what clears it.
    event = UniqueEventState::Available;
    Open();
    EXPECT_EQ(State(), EndEvent);
    machine->Restart();
    Open();
    EXPECT_EQ(State(), AvailableNotStarted);
}

TEST_F(RaceCycleTest, TheAmountOfARewardIsDrawnOnce) {
    // Changes the fixture's list, which takes effect when Open passes it on. With a million
    // possible amounts, two draws are very unlikely to agree by chance.
    auto& reward = tours[0].Rewards[0].Rewards[0];
    reward.MinDrop = 1, reward.MaxDrop = 1'000'000;
    for (int tour = 0; tour < 2; ++tour) {
        engine::Preferences::DeleteAll();
        Open();
        StartRace();
        Finish(10);
        for (int start = 0; start < 3; ++start) {
            Open();
            machine->OpenView();
        }
        Pass(5000);
    }
    const std::set<int> drawn(popUps.amounts.begin(), popUps.amounts.end());
    // Each tour shows its reward once in Finish and once after each of three restarts, which makes
    // 4 showings, and 8 for both tours.
    EXPECT_EQ(popUps.amounts.size(), 8u);
    EXPECT_EQ(drawn.size(), 2u) << "once for each tour";
}

TEST_F(RaceCycleTest, TheEventTakesALostToursWindowsWithIt) {
    for (const bool isResultOpen : {false, true}) {
        // Clears the ended state that the previous round stored, or no tour could start.
        machine->Restart();
        event = UniqueEventState::Available;
        Open();
        StartRace();
        view.isOpen = false;
        // Longer than the hour of the tour, and the player has no points, so it is lost.
        Pass(4000);
        EXPECT_TRUE(machine->TryNextState());
        machine->OpenView();
        if (isResultOpen) popUps.next();
        EXPECT_EQ(view.isOpen, isResultOpen);
        event = UniqueEventState::NotAvailable;
        EXPECT_TRUE(machine->TryNextState());
        EXPECT_EQ(State(), EndEvent);
        EXPECT_FALSE(popUps.isEndNoticeOpen);
        EXPECT_FALSE(view.isOpen) << "nothing would answer its button any more";
    }
}

TEST_F(RaceCycleTest, ATourStartsOnlyWhileTheEventRuns) {
    machine->OpenView();
    // The event runs out while the hub is open, so the check has to be made at the start and not
    // just when the hub opens.
    event = UniqueEventState::Ending;
    popUps.start();
    EXPECT_EQ(State(), EndEvent);
    EXPECT_FALSE(popUps.isHubOpen);
    EXPECT_THAT(story, ElementsAre("hub Sprint +5")) << "nothing was granted";
}

TEST_F(RaceCycleTest, NothingOpensWithoutInternetOrUnasked) {
    popUps.isOnline = false;
    machine->OpenView();
    EXPECT_THAT(story, ElementsAre("no internet"));
    popUps.isOnline = true;
    machine->OpenView();
    // The connection is lost between opening the hub and tapping start; the tap then leaves the
    // state as it was.
    popUps.isOnline = false;
    popUps.start();
    EXPECT_EQ(State(), AvailableNotStarted);

    popUps.isOnline = true;
    StartRace();
    int asked = 0;
    // When time runs out the machine asks for its view through this event and opens no window
    // itself, so the story stays empty.
    auto connection = machine->OnNeedForceShowView.Subscribe([&] { ++asked; });
    Pass(4000);
    EXPECT_TRUE(machine->TryNextState());
    EXPECT_EQ(asked, 1);
    EXPECT_THAT(story, IsEmpty());
}

}  // namespace
}  // namespace events
