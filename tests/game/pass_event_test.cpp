/*
 * Takes an event with a paid pass through its life, from the announcement to the payout after its
 * end, by moving the clock and looking at the windows that open. A test kind is registered in
 * EventKinds, so the real event system creates PassEvent and PassWidget from the fixture's config.
 * Show builds the events and the widget anew, as after a return to the board, while ui::BeginVisit
 * separately allows the next window its turn. Progress and purchases outlive both, which lets the
 * tests check that rewards are paid once, also after a restart.
 */
#include <gtest/gtest.h>

#include "economy/currency/currency_storage.h"
#include "engine/canvas.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"
#include "live/event_kind.h"
#include "live/events_system.h"
#include "live/pass_event_view.h"
#include "platform/local_store.h"

using namespace engine;
using namespace live;
using economy::IAPPayoutType;
using test::Player;

namespace {

/// The smallest event with a pass: two levels, five gems for each free cell. Only both paid cells together
/// are worth the ticket.
class PassEvent : public UniqueEventWrapper {
  public:
    PassEvent(EventRow row, LevelGetter level) : UniqueEventWrapper(std::move(row), std::move(level)) {
        BattlePassConfig shared{.Name = "Test", .ProductId = "piggy_1"};
        BattlePassLevelInfo step{.CountForOpen = 10};
        step.Free.Payout = {IAPPayoutType::hard_curr, 5, ""};
        step.Paid.Payout = {IAPPayoutType::hard_curr, 50, ""};
        // Level 1 gives 5 free and 50 paid gems, both levels together 10 and 1000. The second paid
        // amount is set after the copying, or both steps would have it.
        shared.Levels = {step, step};
        shared.Levels[1].Paid.Payout.Amount = 950;
        _pass = shared.ForEvent(Id());
    }
    const BattlePassConfig* Pass() const override { return &_pass; }
    // Static, because the event system creates the events and the tests count starts without
    // holding one.
    inline static int played = 0;

  private:
    BattlePassConfig _pass;
};

class PassWidget : public PassEventView<BaseMiniEventSection> {
    void Build() override {
        Strip("flag", false);
        AddPopUps(EventPopUps(EventSkin{.Title = "Test event", .Sprite = "gift"}),
                  {.StartedKey = "test_started", .ComingSoonKey = "test_coming_soon", .OnStartEvent = [] {
                       ++PassEvent::played;
                   }});
    }
};

/// Announced an hour ago, starts in one, runs for a day and ends for another.
class EventWithPass : public testing::Test {
  protected:
    EventWithPass() {
        EXPECT_TRUE(player.Start());
        platform::LocalStore::Dialog = [this](const std::string&, auto answer) { answer(storeAnswer); };
        // The table of kinds outlives the fixture, so the destructor takes this entry out again.
        EventKinds()[UniqueEventType::StoryLine] = {Rules<PassEvent>, nullptr, nullptr,
                                                    live::View<PassWidget>};
        auto row = std::make_shared<UniqueEventInfo>();
        row->Id = "test";
        row->UniqueEventType = UniqueEventType::StoryLine;
        // In seconds from now, the event is announced from -3600, runs from 3600, ends from 90000
        // and is over at 176400.
        row->Start = frame::TimeUtils::NowTime().AddSeconds(3600);
        row->End = row->CriticalStart = row->Start.AddDays(1);
        row->AnnouncementDuration = 7200;
        row->EndingDuration = 86400;
        config.Events = {row};
        PassEvent::played = 0;
        Show();
    }
    ~EventWithPass() override { EventKinds().erase(UniqueEventType::StoryLine); }
    /// Shows the event as on a new visit to the board.
    void Show() {
        live::Events().Initialize(config, [] { return 9; });
        if (canvas) canvas->Destroy();
        canvas = Canvas::Create(Stage::Scene(), "Widgets");
        TryCreateEventView(Event(), EventPlace::Widget, *canvas);
        player.game.Seconds(1);
    }
    void ReachLevel(int level, const std::string& id = "test") {
        // Each level takes 10 points, so level 2 is set as 20.
        BattlePassModel(*Event(id)->Pass()).UpdateBattlePassLevelBacked(10 * level);
    }
    std::shared_ptr<UniqueEventWrapper> Event(const std::string& id = "test") {
        return live::Events().GetEventById(id);
    }
    /// Until the event has ended, but can still be settled.
    void LetEnd() {
        // Goes from one change of state to the next, one second past each, so an announced event
        // is started on the way. Call it before the ending is over, since nothing else stops the
        // loop.
        while (Event()->State() != UniqueEventState::Ending)
            Time::Advance(Event()->CalculateSecondsUntilChangeState() + 1);
    }
    void Refuse() {
        auto& popUp = frame::Service<frame::IPopUpService>().GetPopUp<EventLastChancePopUp>();
        // The button alone doesn't refuse: a question follows, and Yes settles it.
        popUp.GetNode().GetInChildren<ui::ScaleButton>()->Click();
        player.game.Seconds(1);
        EXPECT_TRUE(TapButton("Yes"));
    }
    template <class T>
    bool IsOpen() {
        return frame::Service<frame::IPopUpService>().GetPopUp<T>().IsOpen();
    }
    bool TapButton(std::string_view text) {
        const bool isFound = player.game.Tap(text);
        // Waits also when nothing was found, so that windows have time to change either way.
        player.game.Seconds(1.5f);
        return isFound;
    }
    int Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>()
            .Get(economy::CurrencyType::Hard)
            .CurrencyCount();
    }

    test::TemporaryFolder data;
    Player player{data};
    UniqueEventsConfig config;
    Ref<Node> canvas;
    platform::LocalStore::Answer storeAnswer = platform::LocalStore::Answer::Bought;
};

}  // namespace

TEST_F(EventWithPass, GreetsItsPlayersNowAndThen) {
    EXPECT_TRUE(IsOpen<EventComingSoonPopUp>());
    player.game.Picture("event_coming_soon");
    EXPECT_TRUE(TapButton("OK"));
    Show();
    EXPECT_FALSE(IsOpen<EventComingSoonPopUp>()) << "not again so soon";
    Time::Advance(3600);
    player.game.Seconds(2);
    EXPECT_FALSE(IsOpen<EventStartedPopUp>()) << "one greeting is enough for a visit";
    // The new visit's turn goes to what ShowFirst brings, so the greeting has to wait for another
    // visit.
    ui::BeginVisit();
    bool isShown = false;
    ui::ShowFirst(*canvas->GetInChildren<PassWidget>(), [&isShown] { isShown = true; });
    player.game.Seconds(2);
    EXPECT_TRUE(isShown && !IsOpen<EventStartedPopUp>()) << "what cannot wait comes instead";
    ui::BeginVisit();
    player.game.Seconds(2);
    EXPECT_TRUE(IsOpen<EventStartedPopUp>()) << "the widget notices by itself";
    player.game.Picture("event_started");
    EXPECT_TRUE(TapButton("Play"));
    EXPECT_EQ(PassEvent::played, 1);
    // Both levels are reached and everything is collected: the event still runs, but has no more
    // to offer.
    ReachLevel(2);
    BattlePassModel(*Event()->Pass()).SetAllRewardsCollected();
    Time::Advance(2000);
    Show();
    EXPECT_FALSE(IsOpen<EventStartedPopUp>()) << "there is nothing left to win";
}

TEST_F(EventWithPass, ItsWindowsGoWithWhatTheyAnnounce) {
    ASSERT_TRUE(IsOpen<EventComingSoonPopUp>());
    Time::Advance(3600);
    player.game.Seconds(2);
    EXPECT_FALSE(IsOpen<EventComingSoonPopUp>()) << "it has come";
    ui::BeginVisit();
    player.game.Seconds(2);
    ASSERT_TRUE(IsOpen<EventStartedPopUp>());
    // A day after the start the event is past its end, and the open window closes without a tap.
    Time::Advance(86400);
    player.game.Seconds(2);
    EXPECT_FALSE(IsOpen<EventStartedPopUp>()) << "it is over";
}

TEST_F(EventWithPass, ALatePictureStaysOutOfTheNextEventsWindow) {
    auto& window = frame::Service<frame::IPopUpService>().GetPopUp<EventComingSoonPopUp>();
    Ref<Node> place;
    window.ShowPopUp(EventSkin{.Title = "Slow", .Picture = [&](Node& given) { place = given; }});
    ASSERT_TRUE(place);
    EXPECT_GT(place->Size().x, 100) << "there is room for it";
    window.ShowPopUp(EventSkin{.Title = "Fast", .Sprite = "gift"});
    // The Ref is empty once its node is gone, so a picture that arrives late for the first event
    // finds no place in the second one's window.
    EXPECT_FALSE(place);
}

TEST_F(EventWithPass, WhoComesAfterItsEndHearsFirstOfWhatWasWon) {
    config.Events.front()->EndingDuration = 3 * 86400;
    player.CloseWindows();
    ReachLevel(1);
    // This is 26 hours, and the end lies 25 hours after the set-up, so the event is about one hour
    // into its longer ending.
    Time::Advance(86400 + 7200);
    // Another window has already used this visit's turn.
    ui::EndTurns();
    Show();
    EXPECT_TRUE(IsOpen<EventYourRewardsPopUp>());
}

TEST_F(EventWithPass, SettlesOnceWhateverThePlayerDecides) {
    struct Case {
        const char* what;
        int level;
        bool isOffered, buys;
        int gems;
    };
    TapButton("OK");
    int run = 0;
    // With one level the ticket would open only 50 gems, so it isn't offered. With two it opens 50
    // + 950, which makes 1010 with the 10 free ones.
    for (const Case& end : {Case{"nothing earned", 0, false, false, 0},
                            {"not worth the ticket", 1, false, false, 5},
                            {"refused", 2, true, false, 10},
                            {"bought", 2, true, true, 1010}}) {
        SCOPED_TRACE(end.what);
        if (run++) {
            // The next run of the same event.
            Event()->SetDuration(3600);
            // Level, purchase and collected cells are saved under the event's id and would
            // otherwise carry over into this run.
            for (const char* key :
                 {"_level", "_purchased", "_free_0_isRewardCollect", "_free_1_isRewardCollect"})
                Preferences::Delete("battle_pass_battle_pass_saves_test" + std::string(key));
        }
        ReachLevel(end.level);
        const int gems = Gems();
        LetEnd();
        ui::BeginVisit();
        Show();
        EXPECT_EQ(IsOpen<EventLastChancePopUp>(), end.isOffered);
        if (end.isOffered) {
            player.game.Picture("event_last_chance");
            if (end.buys) {
                EXPECT_TRUE(TapButton("$2.99"));
                // The purchase pays at once. Collect must add nothing, so the same sum is expected
                // again after it.
                EXPECT_EQ(Gems(), gems + end.gems) << "the next window only shows it";
                player.game.Seconds(3);
            } else {
                Refuse();
            }
        }
        if (end.level > 0) {
            ASSERT_TRUE(IsOpen<EventYourRewardsPopUp>());
            player.game.Picture("event_your_rewards");
            EXPECT_TRUE(TapButton("Collect"));
        }
        EXPECT_EQ(Gems(), gems + end.gems);
        // This holds for the case without any reward too: the event is settled though no window
        // has opened.
        EXPECT_TRUE(Event()->IsEnded());
        player.game.Seconds(3);
        Show();
        EXPECT_FALSE(IsOpen<EventLastChancePopUp>() || IsOpen<EventYourRewardsPopUp>());
    }
}

TEST_F(EventWithPass, OneIsSettledOnEachVisitAndNothingIsLostByWaiting) {
    // A copy has the same times, so LetEnd, which watches only the first event, ends both.
    auto second = std::make_shared<UniqueEventInfo>(*config.Events.front());
    second->Id = "second";
    config.Events.push_back(second);
    player.CloseWindows();
    Time::Advance(7200);
    live::Events().Initialize(config, [] { return 9; });
    for (const char* id : {"test", "second"}) {
        Event(id)->TrySetStarted();
        ReachLevel(1, id);
    }
    LetEnd();
    const int gems = Gems();
    // Show makes only the first event's widget; here both events compete for the same visit.
    auto comeBack = [&] {
        ui::BeginVisit();
        if (canvas) canvas->Destroy();
        canvas = Canvas::Create(Stage::Scene(), "Widgets");
        for (const auto& event : live::Events().GetAllEvents())
            TryCreateEventView(event, EventPlace::Widget, *canvas);
        player.game.Seconds(2);
    };
    comeBack();
    EXPECT_TRUE(TapButton("Collect"));
    EXPECT_EQ(Gems(), gems + 5);
    player.game.Seconds(10);
    EXPECT_FALSE(IsOpen<EventYourRewardsPopUp>()) << "the other one waits";
    comeBack();
    EXPECT_TRUE(IsOpen<EventYourRewardsPopUp>());
    // The player leaves the game at this window, and comes back when the event is long over.
    Time::Advance(3 * 86400);
    // Two events with one free cell each make 5 + 5 = 10 gems, and the second start must add
    // nothing.
    for (int start = 0; start < 2; ++start) {
        live::Events().Initialize(config, [] { return 9; });
        live::Events().GiveUnfinishedPurchases();
        EXPECT_EQ(Gems(), gems + 10);
    }
}

TEST_F(EventWithPass, GivesWhatTheTicketOpenedThoughTheGameDiedAndTheEventIsOver) {
    player.CloseWindows();
    ReachLevel(2);
    Event()->TrySetStarted();
    // Buys straight from the store, past the event's windows, as if the game had died before it
    // could hand anything over.
    platform::LocalStore().Buy("piggy_1");
    Time::Advance(5 * 86400);
    const int gems = Gems();
    for (int start = 0; start < 2; ++start) {
        live::Events().Initialize(config, [] { return 9; });
        live::Events().GiveUnfinishedPurchases();
        EXPECT_EQ(Gems(), gems + 1010);
    }
}

TEST_F(EventWithPass, TheLastChanceEndsWithTheEvent) {
    int charged = 0;
    // Takes the place of the fixture's dialog to count how often the store asks for payment.
    platform::LocalStore::Dialog = [&charged](const std::string&, auto answer) {
        ++charged;
        answer(platform::LocalStore::Answer::Bought);
    };
    player.CloseWindows();
    ReachLevel(2);
    LetEnd();
    ui::BeginVisit();
    Show();
    ASSERT_TRUE(IsOpen<EventLastChancePopUp>());
    Time::Advance(2 * 86400);
    // Whether the button is still there doesn't matter, so the result is ignored; what counts is
    // that the store isn't asked.
    TapButton("$2.99");
    EXPECT_FALSE(IsOpen<EventLastChancePopUp>());
    EXPECT_EQ(charged, 0);
}
